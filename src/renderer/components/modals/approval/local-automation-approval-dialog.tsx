import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { LazyDialog } from '@orvelle/ui/components/ui/lazy-dialog.tsx';
import { lazy, useCallback, useEffect, useRef, useState } from 'react';
import { nativeApi } from '../../../lib/native-api.ts';
import { type ApprovalPrompt, isApprovalRequest } from './approval-request.ts';

const ApprovalPromptDialog = lazy(async () => ({
  default: (await import('./approval-prompt-dialog.tsx')).ApprovalPromptDialog,
}));

type ApprovalBridge = typeof nativeApi.automationApproval;

/** An answer that is lost counts as no when the host's wait runs out. */
const answer = (bridge: ApprovalBridge, id: string, allow: boolean) =>
  void bridge.answer(id, allow).catch(() => {});

/** Listens for the window's whole life. Only its looks load with the first prompt. */
export function LocalAutomationApprovalDialog({
  bridge = nativeApi.automationApproval,
  armDelayMs,
}: {
  bridge?: ApprovalBridge;
  armDelayMs?: number;
}) {
  const userId = useAuth().user?.id;
  const [shown, setShown] = useState<{ prompt: ApprovalPrompt; open: boolean } | null>(null);
  // Not state: of two prompts that come back to back, the second must find the first open.
  const openId = useRef<string | null>(null);

  /** Without `allow` the host has answered itself. */
  const settle = useCallback(
    (id: string | null, allow?: boolean) => {
      if (id === null || id !== openId.current) return;
      openId.current = null;
      setShown((last) => last && { ...last, open: false });
      if (allow !== undefined) answer(bridge, id, allow);
    },
    [bridge],
  );

  useEffect(() => {
    const { onRequest, onDismiss } = bridge;
    const stopPrompts = onRequest(({ id, request }) => {
      // No answer may apply to what the person has not seen.
      if (!userId || openId.current !== null || !isApprovalRequest(request)) return answer(bridge, id, false);
      openId.current = id;
      setShown({ prompt: { id, request }, open: true });
    });
    const stopDismissals = onDismiss((id) => settle(id));
    return () => {
      stopPrompts();
      stopDismissals();
      // One person's change must not stand over the sign-in screen.
      settle(openId.current, false);
    };
  }, [bridge, userId, settle]);

  return (
    <LazyDialog open={shown !== null}>
      {shown && (
        <ApprovalPromptDialog
          key={shown.prompt.id}
          {...shown}
          armDelayMs={armDelayMs}
          onAnswer={(allow) => settle(shown.prompt.id, allow)}
        />
      )}
    </LazyDialog>
  );
}
