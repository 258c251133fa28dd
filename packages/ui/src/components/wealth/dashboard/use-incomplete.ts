import { useDataRefresh } from '@orvelle/app-core/data-refresh/data-refresh.ts';
import type { IncompleteAnswer } from '@orvelle/wealth/wire/dashboard.ts';
import { useWealthRead } from '../reads/use-wealth-read.ts';

const INCOMPLETE_LIMIT = '20';

/** What needs the reader. */
export function useIncomplete(initial?: IncompleteAnswer) {
  const read = useWealthRead({
    name: 'incomplete',
    send: (api, options) => api.wealth.incomplete.$get({ query: { limit: INCOMPLETE_LIMIT } }, options),
    initial,
  });
  useDataRefresh('wealth', read.refresh);
  return read;
}
