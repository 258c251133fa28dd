import { useDataRefresh } from '@orvelle/app-core/data-refresh/data-refresh.ts';
import { investmentsQuery } from '@orvelle/app-core/wealth/investments.ts';
import { utcToday } from '@orvelle/app-core/wealth/today.ts';
import type { GrowthRange } from '@orvelle/wealth/ranges.ts';
import type { InvestmentsSummary } from '@orvelle/wealth/wire/investments.ts';
import { useEffect, useRef } from 'react';
import { useStoredRange } from '../charts/stored-range.ts';
import { useWealthRead } from '../reads/use-wealth-read.ts';

export type Investments = ReturnType<typeof useInvestments>;

/** What the investments pay, and how they moved over the chosen range. */
export function useInvestments(initial?: InvestmentsSummary) {
  const { range, setRange } = useStoredRange();
  // One read for all ranges, so that the figures stay on screen while another range is read, or fails.
  const read = useWealthRead<InvestmentsSummary & { range: GrowthRange }>({
    name: 'investments',
    async send(api, options) {
      const response = await api.wealth.investments.$get(
        { query: investmentsQuery(range, utcToday()) },
        options,
      );
      if (!response.ok) return response;
      // Figures that outlast a change of range must still be called by their own.
      return { ok: true, status: response.status, json: async () => ({ ...(await response.json()), range }) };
    },
    keepsLastKnown: true,
    initial: initial && { ...initial, range },
  });
  const { isLoading, hasLoadedOnce, error, refresh } = read;
  useDataRefresh('wealth', refresh);

  const askedRange = useRef(range);
  useEffect(() => {
    if (askedRange.current !== range) void refresh();
    askedRange.current = range;
  }, [range, refresh]);

  // What was known before may be of another range, so it only stands in for a read that failed.
  const data = hasLoadedOnce ? read.data : null;
  const cachedAsOf = data && read.savedAt;
  return {
    data,
    isLoading,
    hasLoadedOnce,
    error,
    refreshFailed: error !== null && data !== null && cachedAsOf === null,
    cachedAsOf,
    range,
    setRange,
    refresh,
  };
}
