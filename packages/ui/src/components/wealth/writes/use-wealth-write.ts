import { publishDataRefresh } from '@orvelle/app-core/data-refresh/data-refresh.ts';
import { useLatestRef } from '@orvelle/app-core/hooks/use-latest-ref.ts';
import { displayedWorkspace } from '@orvelle/app-core/lib/workspace-guard.ts';
import { markWealthReadsStale } from '@orvelle/app-core/wealth/stale-reads.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useCallback, useEffect, useRef, useState } from 'react';
import { toast } from 'sonner';
import { useWealthApi } from '../api.ts';
import { useTranslations } from '../i18n.ts';
import { useWorkspace } from '../workspace.ts';
import { type SendOutcome, sendWrite, type WealthWrite } from './wealth-write.ts';

export interface WriteOptions {
  /** A dialog's open state. Each opening starts with new keys and no error. */
  open?: boolean;
  /** The surface draws `error` itself; otherwise a failure is a toast. */
  inlineError?: boolean;
  /** Writes of different kinds need not wait for each other, as the rows of a list. */
  concurrent?: boolean;
}

export interface Landed<Answer> {
  answer: Answer | null;
  /** The surface was closed or left while the write was on its way. */
  wasDismissed: boolean;
  /** Another workspace is on screen by now, in which the answer's ids lead nowhere. */
  hasLeftWorkspace: boolean;
}

/** "ignored" is a press while a write was still on its way. */
export type WriteOutcome<Answer> = SendOutcome<Answer> | { status: 'ignored' };

/** The time from one change of a surface's open state to the next. */
interface Opening {
  /** Undefined for a control that stands on the page. */
  open: boolean | undefined;
  /** By workspace and kind, for the writes that have not landed yet. */
  keys: Map<string, string>;
  /** A write may have landed that the screen knows nothing of. */
  isInDoubt: boolean;
}

const startOpening = (open: Opening['open']): Opening => ({ open, keys: new Map(), isInDoubt: false });

const readShownScreensAgain = () => publishDataRefresh(['wealth']);

/**
 * The one way to change the books.
 *
 *     const write = useWealthWrite();
 *     <Button loading={write.isBusy} onClick={() => write.run(restoreHolding(holding), refresh)} />
 *
 * A key is kept until its write has landed: after a lost answer the next press cannot make it twice, and
 * after a success the next press cannot be taken for a repeat. A dialog's keys end with its opening, so when it
 * closes over a write in doubt the screen reads again: nobody should enter twice what did land.
 */
export function useWealthWrite({ open, inlineError = false, concurrent = false }: WriteOptions = {}) {
  const api = useWealthApi();
  const t = useTranslations();
  const queryClient = useQueryClient();
  const workspaceKey = useWorkspace().key;
  const opening = useOpening(open);
  const shown = useShownOpening(opening);
  // Asked at the press itself: the second of a double click comes before the next render.
  const [inFlight] = useState(() => new Set<string>());
  const [busyKinds, setBusyKinds] = useState<readonly string[]>([]);
  const [failure, setFailure] = useState<{ opening: Opening; message: string } | null>(null);
  const failureToast = useRef<string | number>(null);
  const clearError = useCallback(() => setFailure(null), []);
  const latest = useLatestRef({ opening, workspaceKey, inlineError, concurrent, t });

  /** `onLanded` closes and reads again. The surface stays busy until it is done. */
  const run = useCallback(
    async <Answer>(
      write: WealthWrite<Answer>,
      onLanded?: (landed: Landed<Answer>) => unknown,
    ): Promise<WriteOutcome<Answer>> => {
      const { opening, workspaceKey, inlineError, concurrent, t } = latest.current;
      const { kind = 'save' } = write;
      if (concurrent ? inFlight.has(kind) : inFlight.size > 0) return { status: 'ignored' };
      setBusyKinds([...inFlight.add(kind)]);
      setFailure(null);
      if (failureToast.current !== null && !concurrent) toast.dismiss(failureToast.current);
      try {
        const workspace = displayedWorkspace();
        const slot = `${workspaceKey}/${kind}`;
        const idempotencyKey = (!write.freshKey && opening.keys.get(slot)) || crypto.randomUUID();
        opening.keys.set(slot, idempotencyKey);
        const outcome = await sendWrite(write, { api, t, idempotencyKey });
        const wasDismissed = shown.current !== opening;
        if (outcome.status !== 'refused') markWealthReadsStale(queryClient);
        if (outcome.status === 'failed') {
          // An open dialog waits: its fields are checked against the figures that it was opened on.
          if (opening.open && !wasDismissed) opening.isInDoubt = true;
          else readShownScreensAgain();
        }

        if (outcome.status === 'ok') {
          opening.keys.delete(slot);
          if (opening.keys.size === 0) opening.isInDoubt = false;
          // `onLanded` knows only the screen that has been left.
          if (shown.current === null) readShownScreensAgain();
          const { answer } = outcome;
          if (write.success) toast.success(write.success(t, answer));
          await onLanded?.({ answer, wasDismissed, hasLeftWorkspace: displayedWorkspace() !== workspace });
        } else if (inlineError && !wasDismissed) {
          setFailure({ opening, message: outcome.message });
        } else {
          failureToast.current = toast.error(outcome.message);
        }
        return outcome;
      } finally {
        inFlight.delete(kind);
        setBusyKinds([...inFlight]);
      }
    },
    [api, queryClient, inFlight, latest, shown],
  );

  const error = failure?.opening === opening ? failure.message : null;
  return { run, isBusy: busyKinds.length > 0, busyKinds, error, clearError };
}

export type WealthWriter = ReturnType<typeof useWealthWrite>;

function useOpening(open: Opening['open']): Opening {
  const [opening, setOpening] = useState(() => startOpening(open));
  if (opening.open !== open) setOpening(startOpening(open));
  useEffect(
    () => () => {
      if (opening.isInDoubt) readShownScreensAgain();
    },
    [opening],
  );
  return opening;
}

/** Null once the surface is unmounted. */
function useShownOpening(opening: Opening) {
  const shown = useRef<Opening>(null);
  useEffect(() => {
    shown.current = opening;
    return () => {
      shown.current = null;
    };
  }, [opening]);
  return shown;
}
