import type { QueryClient } from '@tanstack/react-query';
import { readAgain } from '../query/read-again.ts';

/** What the key of every cached wealth read begins with. */
export const WEALTH_QUERY_ROOT = 'wealth';

/** The books have changed, or may have. Answers, once the reads on screen have settled, whether all succeeded. */
export const refreshWealthReads = (queryClient: QueryClient) =>
  readAgain(queryClient, { queryKey: [WEALTH_QUERY_ROOT] });
