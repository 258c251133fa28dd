import { isImporting } from '@orvelle/app-core/wealth/spending/page-state.ts';
import { useEffect, useRef } from 'react';
import { useLastSettled, useWorkspace } from '../workspace.ts';
import type { SpendingReads } from './use-spending.ts';

/**
 * Reads the list again when a bank has fed it, when the base currency or what counts has changed, and after a
 * note whose answer was lost. It follows no signal, since a new read takes it back to its first page. Call
 * the function that this returns when the answer to a note is lost.
 */
export function useListRenewal({ banks, overview, accountIds }: SpendingReads, reload: () => unknown) {
  const workspace = useLastSettled(useWorkspace().key);
  const feeds = banks.overview?.connections.map((one) => [one.id, one.lastSyncedAt, isImporting(one)]).join();
  const { hasData, baseCurrency, moneyOut, moneyIn } = overview.data?.overview ?? {};
  const { from, to } = overview.data?.period ?? {};
  // The figures of another period or other accounts differ anyway, and the list is read for those by itself.
  const asked = overview.isHeldOver ? null : [from, to, ...accountIds].join();
  const counted = `${moneyOut} ${moneyIn}`;
  const last = useRef({ workspace, feeds, hasData, baseCurrency, asked, counted });
  const isNoteInDoubt = useRef(false);

  useEffect(() => {
    const before = last.current;
    last.current = { workspace, feeds, hasData, baseCurrency, asked, counted };
    const wasFed =
      (before.feeds !== undefined && feeds !== before.feeds) || (hasData && before.hasData === false);
    const wasRevalued = before.baseCurrency !== undefined && baseCurrency !== before.baseCurrency;
    // Filing a payment as a transfer, or a transfer as spending, changes its row too.
    const wasRefiled = asked === before.asked && counted !== before.counted;
    if ((wasFed || wasRevalued || wasRefiled) && workspace === before.workspace) reload();
  }, [workspace, feeds, hasData, baseCurrency, asked, counted, reload]);

  // After such a loss the figures are read until the service answers again, and only then the list.
  useEffect(() => {
    if (isNoteInDoubt.current && overview.answeredAt > 0) reload();
    isNoteInDoubt.current = false;
  }, [overview.answeredAt, reload]);

  return () => {
    isNoteInDoubt.current = true;
  };
}
