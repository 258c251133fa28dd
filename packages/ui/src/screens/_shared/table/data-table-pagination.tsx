import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useId } from 'react';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '../../../components/ui/select.tsx';
import type { DataTable, DataTableRecord } from './data-table-features.ts';
import { PageNavigation } from './page-navigation.tsx';
import { DATA_TABLE_PAGE_SIZES } from './pagination-items.ts';

export interface DataTablePaginationProps<Item extends DataTableRecord> {
  table: DataTable<Item>;
  totalItems: number;
  pageSize: number;
  /** Counted from 0. */
  pageIndex: number;
  pageSizeOptions?: readonly number[];
  /** Counts the selected rows instead of those on screen. */
  showSelection?: boolean;
  siblingCount?: number;
  onPageSizeChangeAction: (pageSize: number) => void;
  onPageIndexChangeAction: (pageIndex: number) => void;
}

export function DataTablePagination<Item extends DataTableRecord>({
  table,
  totalItems,
  pageSize,
  pageIndex,
  pageSizeOptions = DATA_TABLE_PAGE_SIZES,
  showSelection = false,
  siblingCount = 1,
  onPageSizeChangeAction,
  onPageIndexChangeAction,
}: DataTablePaginationProps<Item>) {
  const t = useTranslations('screens.table.pagination');
  const sizeLabelId = useId();

  const countLine = showSelection
    ? t('selected', {
        count: table.getFilteredSelectedRowModel().rows.length,
        total: table.getFilteredRowModel().rows.length,
      })
    : t('showing', { count: table.getRowModel().rows.length, total: totalItems });

  function changeSize(size: number) {
    onPageSizeChangeAction(size);
    onPageIndexChangeAction(0);
  }

  return (
    <div className="figures flex flex-wrap items-center gap-x-6 gap-y-3 text-muted-foreground">
      <p className="grow max-sm:w-full">{countLine}</p>
      <div className="flex items-center gap-2">
        <span id={sizeLabelId}>{t('rows_per_page')}</span>
        <Select value={pageSize} onValueChange={changeSize}>
          <SelectTrigger size="sm" aria-labelledby={sizeLabelId} className="min-w-17.5 text-foreground">
            <SelectValue placeholder={String(pageSize)} />
          </SelectTrigger>
          <SelectContent side="top">
            {pageSizeOptions.map((size) => (
              <SelectItem key={size} value={size}>
                {size}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </div>
      <PageNavigation
        current={pageIndex + 1}
        pageCount={Math.max(1, Math.ceil(totalItems / pageSize))}
        siblingCount={siblingCount}
        onPageChange={(page) => onPageIndexChangeAction(page - 1)}
      />
    </div>
  );
}
