import {
  type ColumnFiltersState,
  type ColumnVisibilityState,
  type PaginationState,
  type RowSelectionState,
  type SortingState,
  useTable,
} from '@tanstack/react-table';
import { useState } from 'react';
import {
  type DataTable,
  type DataTableColumns,
  type DataTableRecord,
  dataTableFeatures,
} from '../screens/_shared/table/data-table-features.ts';

type SelectionOptions =
  | { enableRowSelection?: false; selectionScope?: undefined }
  | {
      enableRowSelection: true;
      /** What the screen asked the service for: page, size, filters, search, sort. A change clears the selection. */
      selectionScope: object;
    };

export type DataTableOptions<Item extends DataTableRecord> = SelectionOptions & {
  /** Of a table that the service pages: the current page. Keep it and `columns` stable between renders. */
  data: readonly Item[];
  columns: DataTableColumns<Item>;
  defaultVisibility?: ColumnVisibilityState;
  enableSorting?: boolean;
  enableFiltering?: boolean;
  /** The rows given are the page. */
  manualPagination?: boolean;
  /** The rows given are in order. */
  manualSorting?: boolean;
  /** The screen holds the page; the pager reports changes to it. */
  pagination?: PaginationState;
  pageCount?: number;
};

export function useDataTable<Item extends DataTableRecord>({
  data,
  columns,
  defaultVisibility = {},
  enableSorting = true,
  enableFiltering = true,
  enableRowSelection = false,
  selectionScope,
  manualPagination = true,
  manualSorting = false,
  pagination,
  pageCount,
}: DataTableOptions<Item>): DataTable<Item> {
  const [sorting, setSorting] = useState<SortingState>([]);
  const [columnFilters, setColumnFilters] = useState<ColumnFiltersState>([]);
  const [columnVisibility, setColumnVisibility] = useState(defaultVisibility);
  const [rowSelection, setRowSelection] = useRowSelection(
    JSON.stringify([selectionScope, pagination, sorting, columnFilters]),
  );

  return useTable({
    features: dataTableFeatures,
    data,
    columns,
    getRowId: (record) => record.id,
    enableSorting,
    enableColumnFilters: enableFiltering,
    enableRowSelection,
    manualPagination,
    manualSorting,
    pageCount,
    autoResetPageIndex: false,
    state: { sorting, columnFilters, columnVisibility, rowSelection, ...(pagination && { pagination }) },
    onSortingChange: setSorting,
    onColumnFiltersChange: setColumnFilters,
    onColumnVisibilityChange: setColumnVisibility,
    onRowSelectionChange: setRowSelection,
  });
}

/** Ticks belong to the view they were made in, so that a bulk action meets only rows the reader can see. */
function useRowSelection(view: string) {
  const [selection, setSelection] = useState<RowSelectionState>({});
  const [selectedIn, setSelectedIn] = useState(view);
  if (selectedIn !== view) {
    setSelectedIn(view);
    setSelection({});
  }
  return [selection, setSelection] as const;
}
