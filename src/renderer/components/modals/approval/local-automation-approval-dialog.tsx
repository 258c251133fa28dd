import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { LazyDialog } from '@orvelle/ui/components/ui/lazy-dialog.tsx';
import { typingPauseMs } from '@orvelle/ui/lib/typing.ts';
import { lazy, useCallback, useEffect, useRef, useState } from 'react';
import { nativeApi } from '../../../lib/native-api.ts';
import { type ApprovalPrompt, isApprovalRequest } from './approval-request.ts';

const ApprovalPromptDialog = lazy(async () => ({
  default: (await import('./approval-prompt-dialog.tsx')).ApprovalPromptDialog,
}));

type ApprovalBridge = typeof nativeApi.automationApproval;

/** If an answer is lost, the host takes it for a no once it has waited long enough. */
const answer = (bridge: ApprovalBridge, id: string, allow: boolean) =>
  void bridge.answer(id, allow).catch(() => {});

/** Listens for requests as long as the window lives. The dialog itself is loaded with the first one. */
export function LocalAutomationApprovalDialog({
  bridge = nativeApi.automationApproval,
  armDelayMs,
}: {
  bridge?: ApprovalBridge;
  armDelayMs?: number;
}) {
  const userId = useAuth().user?.id;
  const [shown, setShown] = useState<{ prompt: ApprovalPrompt; open: boolean } | null>(null);
  // A ref and not state: when two requests come at once, the second must find that the first is open.
  const openId = useRef<string | null>(null);

  /** Closes the dialog, and sends the answer. There is none to send when the host has answered by itself. */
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

    /** The dialog would take the focus, and the rest of a sentence with it, so it waits for a pause. */
    function showOnceNobodyTypes(prompt: ApprovalPrompt) {
      if (openId.current !== prompt.id) return;
      const waitMs = typingPauseMs();
      if (waitMs > 0) setTimeout(showOnceNobodyTypes, waitMs, prompt);
      else setShown({ prompt, open: true });
    }

    const stopPrompts = onRequest(({ id, request }) => {
      // A request that can't be shown now is refused, since nobody can allow what they have not seen.
      if (!userId || openId.current !== null || !isApprovalRequest(request)) return answer(bridge, id, false);
      openId.current = id;
      showOnceNobodyTypes({ id, request });
    });
    const stopDismissals = onDismiss((id) => settle(id));
    return () => {
      stopPrompts();
      stopDismissals();
      // The request of one person must not stand over the sign-in screen.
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
