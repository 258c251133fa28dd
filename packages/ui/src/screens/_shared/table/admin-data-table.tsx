import { type ComponentType, type ReactNode, useLayoutEffect, useRef } from 'react';
import { Table, TableBody } from '../../../components/ui/table.tsx';
import type { DataTableRecord, DataTableRow } from './data-table-features.ts';
import { DataTablePagination, type DataTablePaginationProps } from './data-table-pagination.tsx';
import { RecordRow } from './record-row.tsx';
import { ColumnHeaders, EmptyRow, LoadingRow } from './table-parts.tsx';

interface AdminDataTableProps<Item extends DataTableRecord>
  extends Omit<DataTablePaginationProps<Item>, 'pageSizeOptions' | 'siblingCount'> {
  emptyIcon: ComponentType<{ className?: string }>;
  emptyText: string;
  emptyHint?: string;
  isLoading?: boolean;
  onRowClickAction?: (row: DataTableRow<Item>) => void;
  toolbar?: ReactNode;
  /** The sheet or dialog that a click on a row opens. */
  details?: ReactNode;
}

export function AdminDataTable<Item extends DataTableRecord>({
  emptyIcon,
  emptyText,
  emptyHint,
  isLoading = false,
  onRowClickAction,
  toolbar,
  details,
  ...pager
}: AdminDataTableProps<Item>) {
  const { table, translator } = pager;
  const { rows } = table.getRowModel();
  const columnCount = table.getVisibleLeafColumns().length;
  const frame = useHeightKept(rows, isLoading);

  return (
    <div ref={frame} className="flex min-w-0 flex-col gap-3">
      {toolbar}
      <Table className="border-b">
        <ColumnHeaders table={table} />
        <TableBody>
          {isLoading ? (
            <LoadingRow columnCount={columnCount} text={translator.t('screens.table.loading')} />
          ) : rows.length === 0 ? (
            <EmptyRow columnCount={columnCount} icon={emptyIcon} text={emptyText}>
              {emptyHint && <p>{emptyHint}</p>}
            </EmptyRow>
          ) : (
            rows.map((row) => <RecordRow key={row.id} row={row} onOpen={onRowClickAction} />)
          )}
        </TableBody>
      </Table>
      <DataTablePagination {...pager} />
      {details}
    </div>
  );
}

/** While a page is read again its rows give way. The window must not scroll to the top, and other rows under the pointer. */
function useHeightKept(rows: readonly unknown[], isLoading: boolean) {
  const frame = useRef<HTMLDivElement>(null);
  const height = useRef(0);
  useLayoutEffect(() => {
    const box = frame.current!;
    box.style.minHeight = isLoading && rows.length > 0 ? `${height.current}px` : '';
    if (!isLoading) height.current = box.offsetHeight;
  }, [rows, isLoading]);
  return frame;
}
