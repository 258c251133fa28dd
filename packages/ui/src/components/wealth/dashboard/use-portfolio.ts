import { useDataRefresh } from '@orvelle/app-core/data-refresh/data-refresh.ts';
import { useLatestRef } from '@orvelle/app-core/hooks/use-latest-ref.ts';
import { changeOver, seriesQuery } from '@orvelle/app-core/wealth/portfolio.ts';
import type { GrowthRange } from '@orvelle/wealth/ranges.ts';
import type { NetWorthSeries, PortfolioSummary } from '@orvelle/wealth/wire/dashboard.ts';
import { useEffect, useRef } from 'react';
import { useStoredRange } from '../charts/stored-range.ts';
import { useWealthRead, type WealthRead } from '../reads/use-wealth-read.ts';
import { useWorkspace } from '../workspace.ts';

/** The re-reads spent on one re-statement, and the wait before the first, which doubles for each one after. */
const RESTATING_READS = 4;
const RESTATING_BACKOFF_MS = 4000;

export type Portfolio = ReturnType<typeof usePortfolio>;

/** The net-worth summary, and its history over the chosen range. */
export function usePortfolio(initial: { data?: PortfolioSummary; series?: NetWorthSeries } = {}) {
  const { range, setRange } = useStoredRange();
  const summary = useWealthRead({
    name: 'portfolio',
    send: (api, options) => api.wealth.portfolio.$get(undefined, options),
    keepsLastKnown: true,
    initial: initial.data,
  });

  // The window ends on the service's day, which a summary from this device does not know.
  const query = summary.data && summary.savedAt === null ? seriesQuery(range, summary.data.asOf) : null;
  const series = useWealthRead<NetWorthSeries>({
    name: 'series',
    args: [query],
    send: query && ((api, options) => api.wealth.series.$get({ query }, options)),
    keepsLastKnown: true,
    initial: initial.series,
  });

  // In this order, so that the history is never older than the summary which says it is re-stated.
  async function refresh() {
    if (await summary.refresh()) await series.refresh();
  }

  useDataRefresh('wealth', refresh);
  useRestatingReads(summary, range, refresh);

  const error = summary.error ?? series.error;
  return {
    data: summary.data,
    series: series.data,
    isLoading: summary.isLoading || series.isLoading,
    hasLoadedOnce: summary.hasLoadedOnce,
    error,
    refreshFailed: error !== null && summary.data !== null && summary.savedAt === null,
    /** Figures from this device are drawn at once, and called so only when the service has failed to answer. */
    cachedAsOf: error === null ? null : summary.savedAt,
    range,
    setRange(next: GrowthRange) {
      setRange(next);
      void summary.refresh();
    },
    changeFor: (over: GrowthRange) => summary.data && changeOver(summary.data, over),
    refresh,
  };
}

/** No signal says when a re-statement is done, so each answer that reports one arms a single further read. */
function useRestatingReads(
  summary: WealthRead<PortfolioSummary>,
  range: GrowthRange,
  refresh: () => unknown,
) {
  const { key: workspace } = useWorkspace();
  const latestRefresh = useLatestRef(refresh);
  const budget = useRef({ workspace, spent: 0 });
  const isRestating = summary.data?.restating === true;

  // Every answer and every range starts the wait anew.
  useEffect(() => {
    if (!isRestating || budget.current.workspace !== workspace) budget.current = { workspace, spent: 0 };
    const { spent } = budget.current;
    if (!isRestating || spent >= RESTATING_READS) return;
    const timer = setTimeout(
      () => {
        budget.current.spent += 1;
        latestRefresh.current();
      },
      RESTATING_BACKOFF_MS * 2 ** spent,
    );
    return () => clearTimeout(timer);
  }, [isRestating, workspace, latestRefresh, summary.answeredAt, range]);
}
