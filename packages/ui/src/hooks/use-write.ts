import { useIsMounted } from '@orvelle/app-core/hooks/use-is-mounted.ts';
import { useLatestRef } from '@orvelle/app-core/hooks/use-latest-ref.ts';
import { useCallback, useState } from 'react';
import { toast } from 'sonner';
import { isRepeatedClick } from '../lib/repeated-press.ts';
import { useOpening } from './use-opening.ts';

export interface WriteSurface {
  /** A dialog's open state; a control that stands on the page has none. */
  open?: boolean;
  onOpenChange?(open: boolean): void;
  /** Writes of different kinds need not wait for each other, as the rows of a list. */
  concurrent?: boolean;
}

/** The opening in which a write was started. It may be over by the time the answer comes. */
export interface Opening {
  isShown(): boolean;
  /** Never closes what has been opened since. */
  close(): void;
  /** Becomes `error`, or a toast once the opening is over. */
  showError(message: string): void;
}

/**
 * The one way to run a write from a press. The books have `useWealthWrite`, which is built on it.
 *
 *     const write = useWrite({ open, onOpenChange });
 *     const rename = () =>
 *       write.run(async ({ close, showError }) => ((await save(name)) ? close() : showError(failedText)));
 *
 * `run` does nothing, and answers undefined, while a write is on its way, for the rest of a double click,
 * and on a surface that is fading out.
 */
export function useWrite({ open, onOpenChange, concurrent = false }: WriteSurface = {}) {
  const opening = useOpening(open, Symbol);
  const isMounted = useIsMounted();
  const latest = useLatestRef({ open, opening, onOpenChange, concurrent });
  // Asked at the press itself: a second one can come before the next render.
  const [inFlight] = useState(() => new Set<string>());
  const [busyKinds, setBusyKinds] = useState<readonly string[]>([]);
  const [failure, setFailure] = useState<{ opening: symbol; message: string } | null>(null);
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
          showError: (message) =>
            void (isShown() ? setFailure({ opening, message }) : toast.error(message, { id: message })),
        });
      } finally {
        inFlight.delete(kind);
        setBusyKinds([...inFlight]);
      }
    },
    [inFlight, isMounted, latest],
  );

  const error = failure?.opening === opening ? failure.message : null;
  return { run, isBusy: busyKinds.length > 0, busyKinds, error, clearError };
}

/** For a dialog whose every opening has another subject: none is busy with the write of an earlier one. */
export function useOpeningWrite(surface: Omit<WriteSurface, 'concurrent'>) {
  const { run, busyKinds, error } = useWrite({ ...surface, concurrent: true });
  const kind = useOpening(surface.open, () => crypto.randomUUID());
  return {
    run: <Result>(work: (opening: Opening) => Result | Promise<Result>) => run(work, kind),
    isBusy: busyKinds.includes(kind),
    error,
  };
}
