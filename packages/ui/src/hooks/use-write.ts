import type { MutationResult } from '@orvelle/app-core/api/settle-write.ts';
import { useIsMounted } from '@orvelle/app-core/hooks/use-is-mounted.ts';
import { useLatestRef } from '@orvelle/app-core/hooks/use-latest-ref.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useCallback, useState } from 'react';
import { toast } from 'sonner';
import { isRepeatedClick } from '../lib/stray-press.ts';
import { useOpening } from './use-opening.ts';

export interface WriteSurface {
  /** Whether the dialog is open. A control that stands on the page has no such state. */
  open?: boolean;
  onOpenChange?(open: boolean): void;
  /** Writes of different kinds run side by side, such as those of the rows of a list. */
  concurrent?: boolean;
  /** The surface draws `error` itself. Otherwise `runMutation` shows a toast when a write fails. */
  inlineError?: boolean;
}

/** The opening of the surface in which a write was started. It may be over by the time the answer comes. */
export interface Opening {
  isShown(): boolean;
  /** Closes the surface, but never one that has been opened anew since. */
  close(): void;
  /** Sets `error` and `awaited`, or shows a toast once the opening is over. */
  showError(message: string, awaited?: readonly string[]): void;
}

interface Failure {
  opening: symbol;
  message: string;
  /** The texts of which the service wants one before it takes the write. */
  awaited?: readonly string[];
}

export interface MutationCopy {
  /** A function is called once the write has been made, for words that come from its answer. */
  success: string | (() => string);
  failed: string;
  /** What the person can do when nobody can tell whether the write was made. */
  inDoubt?: string;
}

/**
 * The one way to run a write from a press. The books have `useWealthWrite`, which is built on it.
 *
 *     const write = useWrite({ open, onOpenChange });
 *     const revoke = () => write.runMutation(() => settleWrite(send, isRevoked), { success, failed });
 *
 * `runMutation` tells the person how the write ended, and closes the dialog once it is made. `run` is for
 * work that has more steps or no words. Both do nothing and answer undefined while a write is on its way, for
 * the second click of a double click, and on a surface that is fading out.
 */
export function useWrite({ open, onOpenChange, concurrent = false, inlineError = false }: WriteSurface = {}) {
  const inDoubtText = useTranslations('generic')('write_in_doubt');
  const opening = useOpening(open, Symbol);
  const isMounted = useIsMounted();
  const latest = useLatestRef({ open, opening, onOpenChange, concurrent });
  // The writes that are on their way. A press checks this set and not a state, because a second press can
  // come before the next render.
  const [inFlight] = useState(() => new Set<string>());
  const [busyKinds, setBusyKinds] = useState<readonly string[]>([]);
  const [failure, setFailure] = useState<Failure | null>(null);
  const clearError = useCallback(() => setFailure(null), []);

  const run = useCallback(
    async <Result>(work: (opening: Opening) => Result | Promise<Result>, kind = 'save') => {
      const { open, opening, concurrent } = latest.current;
      const isTaken = concurrent ? inFlight.has(kind) : inFlight.size > 0;
      if (isTaken || open === false || isRepeatedClick()) return undefined;
      setBusyKinds([...inFlight.add(kind)]);
      setFailure(null);
      const isShown = () => isMounted.current && latest.current.opening === opening;
      try {
        return await work({
          isShown,
          close: () => void (isShown() && latest.current.onOpenChange?.(false)),
          showError(message, awaited) {
            if (isShown()) setFailure({ opening, message, awaited });
            else showErrorOnce(message);
          },
        });
      } finally {
        inFlight.delete(kind);
        setBusyKinds([...inFlight]);
      }
    },
    [inFlight, isMounted, latest],
  );

  const runMutation = (mutate: () => Promise<MutationResult>, words: MutationCopy, kind?: string) =>
    run(async ({ close, showError }) => {
      // After an unexpected error nobody can tell whether the write was made.
      const result = await mutate().catch((): MutationResult => ({ outcome: 'in-doubt' }));
      if (result.outcome === 'ok') {
        toast.success(typeof words.success === 'string' ? words.success : words.success());
        close();
      } else {
        const isInDoubt = result.outcome === 'in-doubt';
        const message = isInDoubt ? (words.inDoubt ?? inDoubtText) : result.message || words.failed;
        if (inlineError) showError(message);
        else if (isInDoubt) toast.warning(message);
        else toast.error(message);
      }
      return result.outcome;
    }, kind);

  const { message: error = null, awaited } = failure?.opening === opening ? failure : {};
  return { run, runMutation, isBusy: busyKinds.length > 0, busyKinds, error, awaited, clearError };
}

/**
 * Shows a refusal whose dialog has been closed, and the same one never twice at a time. Its own text is no id for
 * that: ids are counted by the analytics, and a refusal repeats what was typed.
 */
function showErrorOnce(message: string) {
  const shown = toast.getToasts().find((each) => 'title' in each && each.title === message);
  toast.error(message, { id: shown?.id });
}

/**
 * For a dialog that is opened for one thing after another, such as each row of a list. A new opening is not
 * busy while a write of an earlier one still runs.
 */
export function useOpeningWrite(surface: Omit<WriteSurface, 'concurrent'>) {
  const { run, runMutation, busyKinds, error } = useWrite({ ...surface, concurrent: true });
  const kind = useOpening(surface.open, () => crypto.randomUUID());
  return {
    run: <Result>(work: (opening: Opening) => Result | Promise<Result>) => run(work, kind),
    runMutation: (mutate: () => Promise<MutationResult>, words: MutationCopy) =>
      runMutation(mutate, words, kind),
    isBusy: busyKinds.includes(kind),
    error,
  };
}
