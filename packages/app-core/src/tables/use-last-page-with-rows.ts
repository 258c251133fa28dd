import { useEffect } from 'react';
import type { AdminListState } from '../admin/queries/use-admin-list.ts';
import type { TableView } from './use-table-view.ts';

/** Leaves a later page that was answered empty, as after its last row was deleted. */
export function useLastPageWithRows(list: AdminListState<unknown>, pager: TableView['pager']) {
  const { rows, total, isLoading, isFetching, isFailed, refetch } = list;
  const { pageSize, pageIndex, onPageIndexChangeAction: goTo } = pager;
  const isPastTheEnd = pageIndex > 0 && rows.length === 0 && !isLoading && !isFetching && !isFailed;
  const lastPage = Math.max(0, Math.min(pageIndex, Math.ceil(total / pageSize)) - 1);

  useEffect(() => {
    if (!isPastTheEnd) return;
    goTo(lastPage);
    // Runs once that page shows: what the cache holds of it still counts the rows that are gone.
    return refetch;
  }, [isPastTheEnd, lastPage, goTo, refetch]);
}
