import { isNotFound } from '@orvelle/app-core/api/read-answer.ts';
import { readAgain } from '@orvelle/app-core/query/read-again.ts';
import { formatChange } from '@orvelle/app-core/wealth/format.ts';
import { isLive } from '@orvelle/app-core/wealth/holding/holding-actions.ts';
import { WEALTH_QUERY_ROOT } from '@orvelle/app-core/wealth/stale-reads.ts';
import { changeOverRange } from '@orvelle/app-core/wealth/value-history.ts';
import type { GrowthRange } from '@orvelle/wealth/ranges.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { useRestatingReads } from '../charts/use-restating-reads.ts';
import { useWealthScreenKey } from '../loader/wealth-screen.tsx';
import { useMoneyOptions } from '../use-money-options.ts';

export const holdingQueryKey = (id: string) => [WEALTH_QUERY_ROOT, 'holding', id];

/** The holding with its change over a range. The route's `WealthScreen` keeps `detail` current. */
export function useHolding(detail: HoldingDetail) {
  const queryClient = useQueryClient();
  const options = useMoneyOptions();
  const [range, setRange] = useState<GrowthRange>('1M');
  const queryKey = useWealthScreenKey(holdingQueryKey(detail.id));

  /** Whether a write has removed the holding. It shares the read that the write has started. */
  async function isGone() {
    await readAgain(queryClient, { queryKey });
    return isNotFound(queryClient.getQueryState(queryKey)?.error);
  }

  const { valueHistory, today, currency, sold, recentActivity } = detail;
  const wasGivenAway = !isLive(detail) && recentActivity.some(({ kind }) => kind === 'GIFT_OUT');
  const hasNewOwner = sold || wasGivenAway;
  const change = useMemo(
    // What was sold or given away is worth nothing here, which must not read as a loss of everything.
    () =>
      hasNewOwner
        ? null
        : formatChange({ ...changeOverRange(valueHistory, range, today), currency }, options),
    [hasNewOwner, valueHistory, range, today, currency, options],
  );

  // `isOutdated` is true from a change of the books, or a failed read, until a read has succeeded.
  const state = queryClient.getQueryState(queryKey);
  const { isInvalidated: isOutdated = false, dataUpdatedAt: answeredAt = 0, error } = state ?? {};
  // A changed share has the service re-state the history, and the page would go on waiting for it.
  useRestatingReads({ isRestating: detail.restating, answeredAt, range }, () =>
    readAgain(queryClient, { queryKey }),
  );

  return { detail, isOutdated, hasReadFailed: Boolean(error), range, setRange, change, isGone };
}
