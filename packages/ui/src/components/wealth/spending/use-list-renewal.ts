import { isImporting } from '@orvelle/app-core/wealth/spending/page-state.ts';
import { useEffect, useRef } from 'react';
import { useKnownScope } from '../reads/use-wealth-read.ts';
import type { SpendingReads } from './use-spending.ts';

/**
 * The list follows no signal, since a new read takes it back to its first page. It is read again only when a bank
 * has fed it, and after a note whose answer was lost. Call what this answers on such a loss.
 */
export function useListRenewal({ banks, overview }: SpendingReads, reload: () => unknown) {
  const { scope } = useKnownScope();
  const connections = banks.overview?.connections;
  const feeds = connections
    ?.filter((one) => !isImporting(one))
    .map(({ id, lastSyncedAt }) => `${id} ${lastSyncedAt}`)
    .join();
  // During an import, the list's first answer may be from before the first transaction.
  const hasData = overview.data?.overview.hasData ?? (connections?.some(isImporting) ? false : undefined);
  const last = useRef({ scope, feeds, hasData });
  const isNoteInDoubt = useRef(false);

  useEffect(() => {
    const before = last.current;
    last.current = { scope, feeds, hasData };
    const wasFed =
      (before.feeds !== undefined && feeds !== before.feeds) || (hasData && before.hasData === false);
    if (wasFed && scope === before.scope) reload();
  }, [scope, feeds, hasData, reload]);

  // A doubt has the figures read until the service answers again.
  useEffect(() => {
    if (isNoteInDoubt.current && overview.answeredAt > 0) reload();
    isNoteInDoubt.current = false;
  }, [overview.answeredAt, reload]);

  return () => {
    isNoteInDoubt.current = true;
  };
}
