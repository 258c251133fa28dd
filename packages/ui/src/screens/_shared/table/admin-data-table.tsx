import type { ComponentType, ReactNode } from 'react';
import { Spinner } from '../../../components/ui/spinner.tsx';
import {
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../../components/ui/table.tsx';
import { ColumnContent } from './column-content.tsx';
import type { DataTableRecord, DataTableRow } from './data-table-features.ts';
import { DataTablePagination, type DataTablePaginationProps } from './data-table-pagination.tsx';
import { RecordRow } from './record-row.tsx';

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
  emptyIcon: EmptyIcon,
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

  return (
    <div className="flex min-w-0 flex-col gap-3">
      {toolbar}
      <Table className="border-b">
        <TableHeader>
          {table.getHeaderGroups().map((group) => (
            <TableRow key={group.id}>
              {group.headers.map((header) => (
                <TableHead
                  key={header.id}
                  colSpan={header.colSpan}
                  className={header.column.columnDef.meta?.className}
                >
                  {!header.isPlaceholder && (
                    <ColumnContent template={header.column.columnDef.header} context={header.getContext()} />
                  )}
                </TableHead>
              ))}
            </TableRow>
          ))}
        </TableHeader>
        <TableBody>
          {isLoading ? (
            <NoticeRow columnCount={columnCount}>
              <p className="flex items-center gap-2">
                <Spinner />
                {translator.t('screens.table.loading')}
              </p>
            </NoticeRow>
          ) : rows.length === 0 ? (
            <NoticeRow columnCount={columnCount}>
              <EmptyIcon className="mb-1 size-8 stroke-[1.25]" />
              <p className="font-medium text-foreground">{emptyText}</p>
              {emptyHint && <p>{emptyHint}</p>}
            </NoticeRow>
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

function NoticeRow({ columnCount, children }: { columnCount: number; children: ReactNode }) {
  return (
    <TableRow className="hover:bg-transparent">
      <TableCell colSpan={columnCount} className="h-24 py-6 whitespace-normal">
        <div role="status" className="grid justify-items-center gap-1 text-center text-muted-foreground">
          {children}
        </div>
      </TableCell>
    </TableRow>
  );
}
