import { isNotFound } from '@orvelle/app-core/api/read-answer.ts';
import { readAgain } from '@orvelle/app-core/query/read-again.ts';
import { formatChange } from '@orvelle/app-core/wealth/format.ts';
import { WEALTH_QUERY_ROOT } from '@orvelle/app-core/wealth/stale-reads.ts';
import { changeOverRange } from '@orvelle/app-core/wealth/value-history.ts';
import type { GrowthRange } from '@orvelle/wealth/ranges.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { useWealthScreenKey } from '../loader/wealth-screen.tsx';
import { useMoneyOptions } from '../use-money-options.ts';

export const holdingQueryKey = (id: string) => [WEALTH_QUERY_ROOT, 'holding', id];

/** The holding with its change over a range. The route's `WealthScreen` keeps `detail` current. */
export function useHolding(detail: HoldingDetail) {
  const queryClient = useQueryClient();
  const options = useMoneyOptions();
  const [range, setRange] = useState<GrowthRange>('1M');
  const queryKey = useWealthScreenKey(holdingQueryKey(detail.id));

  /** After a write. It shares the read that the landing has started, and waits for no other. */
  async function isGone() {
    await readAgain(queryClient, { queryKey });
    return isNotFound(queryClient.getQueryState(queryKey)?.error);
  }

  const { valueHistory, today, currency, sold } = detail;
  const change = useMemo(
    // What was sold is worth nothing here, which is no loss of everything.
    () => (sold ? null : formatChange({ ...changeOverRange(valueHistory, range, today), currency }, options)),
    [sold, valueHistory, range, today, currency, options],
  );

  // From a change of the books, or a failed read, until a read has succeeded.
  const { isInvalidated: isOutdated = false, error } = queryClient.getQueryState(queryKey) ?? {};

  return { detail, isOutdated, hasReadFailed: Boolean(error), range, setRange, change, isGone };
}
