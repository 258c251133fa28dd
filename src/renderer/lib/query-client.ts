import { isRefused } from '@orvelle/app-core/api/read-answer.ts';
import { FAILED_READ_RETRY_MS } from '@orvelle/app-core/query/read-again.ts';
import { QueryClient } from '@tanstack/react-query';

const STALE_TIME_MS = 30_000;

/** Calls go through the host, so whether the page believes itself offline must not hold them back. */
const createAppQueryClient = () =>
  new QueryClient({
    defaultOptions: {
      queries: {
        staleTime: STALE_TIME_MS,
        retry: 1,
        // Live updates tell when the whole service is back, but not when a single route is.
        refetchInterval: ({ state: { status, error } }) =>
          status === 'error' && !isRefused(error) && FAILED_READ_RETRY_MS,
        refetchOnWindowFocus: false,
        networkMode: 'always',
        refetchOnReconnect: true, // the mode above would switch it off
      },
      mutations: { retry: 0, networkMode: 'always' },
    },
  });

/** Made outside the tree, so that signing out can empty it. */
export const queryClient = createAppQueryClient();
