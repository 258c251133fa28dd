import type { QueryClient } from '@tanstack/react-query';
import { readAgain } from '../query/read-again.ts';

/** What the key of every cached wealth read begins with. */
export const WEALTH_QUERY_ROOT = 'wealth';

/** The books have changed, or may have. Answers, once the reads on screen have settled, whether all succeeded. */
export const refreshWealthReads = (queryClient: QueryClient) =>
  readAgain(queryClient, { queryKey: [WEALTH_QUERY_ROOT] });

/** Starts no read: a screen that shows reads again by itself, every other one when it next mounts. */
export function markWealthReadsStale(queryClient: QueryClient) {
  for (const query of queryClient.getQueryCache().findAll({ queryKey: [WEALTH_QUERY_ROOT] })) {
    const markStale = () => query.invalidate();
    markStale();
    // An answer on its way was given before the change, and its arrival would count as fresh.
    if (query.state.fetchStatus === 'fetching')
      query.promise?.then(() => queueMicrotask(markStale), markStale);
  }
}
