import { useLatchedFlag } from '@orvelle/app-core/hooks/use-latched-flag.ts';
import { type ReactNode, Suspense, useDeferredValue } from 'react';

/** Stands around a `lazy` dialog: its code loads when it is first opened, and it stays mounted from then on. */
export function LazyDialog({ open, children }: { open: boolean; children: ReactNode }) {
  // Deferred, because React holds back what follows a committed fallback for a visible moment.
  const isWanted = useDeferredValue(useLatchedFlag(open));
  return <Suspense>{isWanted && children}</Suspense>;
}
