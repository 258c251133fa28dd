import { type ComponentType, type FocusEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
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
  const noteFocus = useFocusKept(isLoading);

  return (
    <div ref={frame} className="flex min-w-0 flex-col gap-3">
      {toolbar}
      <Table className="border-b">
        <ColumnHeaders table={table} />
        <TableBody onFocus={noteFocus}>
          {/* Out of sight, not gone: whatever was opened from a row gives the focus back to it. */}
          {rows.map((row) => (
            <RecordRow key={row.id} row={row} onOpen={onRowClickAction} hidden={isLoading} />
          ))}
          {isLoading ? (
            <LoadingRow columnCount={columnCount} text={translator.t('screens.table.loading')} />
          ) : (
            rows.length === 0 && (
              <EmptyRow columnCount={columnCount} icon={emptyIcon} text={emptyText}>
                {emptyHint && <p>{emptyHint}</p>}
              </EmptyRow>
            )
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

/** A row that is out of sight cannot take the focus, so one that should have had it meanwhile gets it afterwards. */
function useFocusKept(isLoading: boolean) {
  const last = useRef<HTMLElement>(null);
  const hadFocus = useRef(false);
  useLayoutEffect(() => {
    const isHeld = document.activeElement !== document.body;
    if (isLoading) hadFocus.current = isHeld;
    // An open sheet hides the page below it, and looks after the focus itself.
    else if (hadFocus.current && !isHeld && !last.current?.closest('[aria-hidden=true]'))
      last.current?.focus({ preventScroll: true });
  }, [isLoading]);

  return function note({ currentTarget, target }: FocusEvent<HTMLElement>) {
    // A menu that was opened from a row is its child for React alone.
    if (currentTarget.contains(target)) last.current = target;
  };
}
