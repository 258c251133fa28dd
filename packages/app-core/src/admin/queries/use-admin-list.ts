import { useQuery } from '@tanstack/react-query';
import { useCallback } from 'react';
import type { ApiClient } from '../../api/api-routes.ts';
import { useApiClient } from '../../api/use-api-client.ts';
import { queryKeys } from '../../query/query-keys.ts';
import { useIdentitySeam } from '../../seams/seams.tsx';
import { filterKey, type Params } from './list-query.ts';
import type { AdminPage, AdminResource } from './read-page.ts';

const NO_ROWS: never[] = [];

export interface AdminListState<Row> extends AdminPage<Row> {
  isLoading: boolean;
  isFetching: boolean;
  /** Only while there is nothing to show: rows from an earlier answer outlast a failure. */
  isFailed: boolean;
  refetch(): void;
}

/** Admin rows are the same in every workspace, so a switch keeps them. */
export const adminScope = (userId: string | null) => queryKeys.scope(userId);

/** `params` only name the read in the cache, and must hold all that `read` depends on. */
export function useAdminList<Row>(
  resource: AdminResource,
  params: Params,
  read: (client: ApiClient) => Promise<AdminPage<Row>>,
): AdminListState<Row> {
  const client = useApiClient();
  const user = useIdentitySeam().useUser();
  const { data, isPending, isFetching, isError, refetch } = useQuery({
    queryKey: queryKeys.admin.list(adminScope(user?.id ?? null), resource, filterKey(params)),
    queryFn: () => read(client),
  });
  return {
    rows: data?.rows ?? NO_ROWS,
    total: data?.total ?? 0,
    isLoading: isPending,
    isFetching,
    isFailed: isError && !data,
    refetch: useCallback(() => void refetch(), [refetch]),
  };
}
