import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Button } from '@orvelle/ui/components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@orvelle/ui/components/ui/dialog.tsx';
import { useEffect, useRef, useState } from 'react';
import { AppToolBody, DeviceAutomationBody } from './approval-bodies.tsx';
import type { ApprovalPrompt, DeviceAutomationRequest } from './approval-request.ts';
import { GATING_VIEWPORT } from './gating-box.tsx';

/** Keeps a click or a key that was aimed at something else from answering. */
const APPROVAL_ARM_DELAY_MS = 1000;

const APP_TOOL_COPY = ['title_app_tool', 'description_app_tool'] as const;

const deviceCopy = (action: DeviceAutomationRequest['action']) =>
  [`title_${action}`, action === 'delete' ? 'description_delete' : 'description'] as const;

interface PromptProps {
  prompt: ApprovalPrompt;
  /** False once the request is answered. The dialog keeps its content while it closes. */
  open: boolean;
  armDelayMs?: number;
  onAnswer(allow: boolean): void;
}

/** Asks about one request. Only "Allow" is a yes: every other way of closing the dialog is a no. */
export function ApprovalPromptDialog({
  prompt: { request },
  open,
  armDelayMs = APPROVAL_ARM_DELAY_MS,
  onAnswer,
}: PromptProps) {
  const t = useTranslations('automations.approval');
  const popup = useRef<HTMLDivElement>(null);
  const [isArmed, setIsArmed] = useState(armDelayMs <= 0);
  const [isReadToEnd, setIsReadToEnd] = useState(true);

  useEffect(() => {
    const timer = setTimeout(() => setIsArmed(true), armDelayMs);
    return () => clearTimeout(timer);
  }, [armDelayMs]);

  const isAppTool = request.action === 'app-tool';
  const isApprovable = !isAppTool || !request.preview.problem;
  const [title, description] = isAppTool ? APP_TOOL_COPY : deviceCopy(request.action);
  // The focus goes to no button: the person may be in the middle of typing, and the next key would press it.
  function firstFocus() {
    const box = popup.current?.querySelector<HTMLElement>(GATING_VIEWPORT);
    return box && box.scrollHeight > box.clientHeight ? box : popup.current;
  }

  return (
    <Dialog open={open} onOpenChange={(next) => next || !isArmed || onAnswer(false)}>
      <DialogContent ref={popup} initialFocus={firstFocus} className="max-w-lg gap-5">
        <DialogHeader>
          <DialogTitle>{t(title)}</DialogTitle>
          <DialogDescription>{t(description)}</DialogDescription>
        </DialogHeader>
        {isAppTool ? (
          <AppToolBody request={request} onReadToEnd={setIsReadToEnd} />
        ) : (
          <DeviceAutomationBody request={request} onReadToEnd={setIsReadToEnd} />
        )}
        {isApprovable && !isReadToEnd && (
          <p className="-mt-1 text-muted-foreground">
            {t(isAppTool ? 'scroll_to_allow_change' : 'scroll_to_allow')}
          </p>
        )}
        {/* The buttons scroll along below the content, so whoever reaches them has passed every line. */}
        <DialogFooter className="static">
          <Button variant="outline" disabled={!open} onClick={() => onAnswer(false)}>
            {t('deny')}
          </Button>
          {isApprovable && (
            <Button
              disabled={!open || !isArmed || !isReadToEnd}
              onClick={() => onAnswer(true)}
              className="transition-[opacity,filter]"
            >
              {t('allow')}
            </Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
