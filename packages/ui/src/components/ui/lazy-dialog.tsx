import { useLatchedFlag } from '@orvelle/app-core/hooks/use-latched-flag.ts';
import { type ReactNode, Suspense, useDeferredValue, useLayoutEffect, useState } from 'react';
import { isTyping } from '../../lib/typing.ts';

interface LazyDialogProps {
  open: boolean;
  /** Closes the dialog again if somebody has gone on to type elsewhere by the time it has loaded. */
  onLate?(): void;
  children: ReactNode;
}

/** Stands around a `lazy` dialog, which loads when it is first opened, and stays mounted from then on. */
export function LazyDialog({ open, onLate, children }: LazyDialogProps) {
  // If React showed the empty fallback first, it would hold the loaded dialog back for a moment that is long
  // enough to see. A deferred value skips the fallback. https://github.com/react/react/pull/26611
  const isWanted = useDeferredValue(useLatchedFlag(open));
  return <Suspense>{isWanted && <Loaded onLate={onLate}>{children}</Loaded>}</Suspense>;
}

/** React begins its state anew when the dialog's code has come, so the first state is that of this moment. */
function Loaded({ onLate, children }: Omit<LazyDialogProps, 'open'>) {
  const [isLate, setLate] = useState(() => onLate !== undefined && isTyping());
  useLayoutEffect(() => {
    if (!isLate) return;
    onLate?.();
    setLate(false);
  }, [isLate, onLate]);
  return !isLate && children;
}
