import { useQueryClient } from '@tanstack/react-query';
import { settleWrite } from '../api/settle-write.ts';
import { isAdminKey, isUserAssetsKey } from '../query/query-keys.ts';
import { readAgain } from '../query/read-again.ts';

/**
 * `settleWrite` for the console. An act can show in any of its lists, in the logs and in the finance dashboard, so all
 * are read again: after a failure too, since another operator may have been faster. No act touches an account's books.
 */
export function useAdminWrite() {
  const queryClient = useQueryClient();
  return async (...write: Parameters<typeof settleWrite>) => {
    const result = await settleWrite(...write);
    void readAgain(queryClient, {
      predicate: ({ queryKey }) => isAdminKey(queryKey) && !isUserAssetsKey(queryKey),
    });
    return result;
  };
}
