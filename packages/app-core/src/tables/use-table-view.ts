import { useCallback, useState } from 'react';
import { useAdminSort } from './use-admin-sort.ts';

const NO_KEYS: readonly string[] = [];

export type TableView = ReturnType<typeof useTableView>;

/** The page and the sort of a list that the service pages. A key outside `sortKeys` sorts nothing. */
export function useTableView(defaultPageSize: number, sortKeys = NO_KEYS) {
  const [pageSize, setPageSize] = useState(defaultPageSize);
  const [pageIndex, setPageIndex] = useState(0);
  const [sortBy, setSortKey] = useState<string>();
  const [sortOrder, setSortOrder] = useState<'asc' | 'desc'>();
  const setSortBy = useCallback(
    (key?: string) => setSortKey(sortKeys.find((each) => each === key)),
    [sortKeys],
  );
  const { handleSort, sortState } = useAdminSort({
    sortBy,
    setSortBy,
    sortOrder,
    setSortOrder,
    setPageIndex,
  });

  return {
    query: { pageSize, pageIndex, ...(sortBy && sortState) },
    /** As the table's pager takes it. */
    pager: {
      pageSize,
      pageIndex,
      onPageSizeChangeAction: setPageSize,
      onPageIndexChangeAction: setPageIndex,
    },
    sortState,
    handleSort,
    /** Makes the setter of a filter or a search return to the first page too. */
    fromFirstPage:
      <Value>(set: (value: Value) => void) =>
      (value: Value) => {
        set(value);
        setPageIndex(0);
      },
  };
}
