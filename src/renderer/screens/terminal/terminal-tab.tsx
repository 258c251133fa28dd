import { useLatchedFlag } from '@orvelle/app-core/hooks/use-latched-flag.ts';
import { lazy, Suspense, useDeferredValue } from 'react';

const TerminalPanel = lazy(async () => ({ default: (await import('./terminal-panel.tsx')).TerminalPanel }));

/** Its code loads when the tab is first shown. */
export function TerminalTab({ isShown }: { isShown: boolean }) {
  // Deferred, because React holds back what follows a committed fallback for a visible moment.
  const isWanted = useDeferredValue(useLatchedFlag(isShown), false);
  return <Suspense>{isWanted && <TerminalPanel isShown={isShown} />}</Suspense>;
}
