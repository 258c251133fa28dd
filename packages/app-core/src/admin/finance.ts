import { readAnswer } from '../api/read-answer.ts';
import { useApiClient } from '../api/use-api-client.ts';
import { useRead } from '../query/use-read.ts';
import type { FinanceRange } from './finance-overview.ts';
import { useAdminPrefix } from './queries/use-admin-list.ts';

/** While the figures of another range are read, the last ones stay on screen, and `isStale` says so. */
export function useAdminFinance(range: FinanceRange) {
  const client = useApiClient();
  const { data, error, isLoading, isHeldOver, refresh } = useRead({
    key: useAdminPrefix('finance'),
    args: [range],
    read: (options) => readAnswer(client.admin.$get({ query: { range } }, options)),
    holdsOver: true,
  });
  return { overview: data, isLoading, hasError: error !== null, isStale: isHeldOver, reload: refresh };
}
