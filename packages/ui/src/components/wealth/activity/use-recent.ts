import { useDataRefresh } from '@orvelle/app-core/data-refresh/data-refresh.ts';
import type { RecentAnswer } from '@orvelle/wealth/wire/dashboard.ts';
import { useWealthRead } from '../reads/use-wealth-read.ts';

/** More than the dashboard shows, because its card skips bookkeeping and repeats. */
export const RECENT_LIMIT = 20;

export function useRecent(initial?: RecentAnswer, limit = RECENT_LIMIT) {
  const read = useWealthRead({
    name: 'recent',
    args: [limit],
    send: (api, options) => api.wealth.recent.$get({ query: { limit: String(limit) } }, options),
    initial,
  });
  useDataRefresh('wealth', read.refresh);
  return read;
}
