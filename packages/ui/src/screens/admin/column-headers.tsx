import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import type { DataTableColumn, DataTableRecord } from '../_shared/table/data-table-features.ts';
import { selectionColumn } from '../_shared/table/selection-column.tsx';
import { DataTableColumnHeader } from '../_shared/table/sort-headers.tsx';
import { adminT } from './admin-t.ts';

/** The header of a column that sorts the rows on screen. */
export const sortedOnPage =
  (title: string) =>
  <Item extends DataTableRecord, Value>({ column }: { column: DataTableColumn<Item, Value> }) => (
    <DataTableColumnHeader column={column} title={title} />
  );

export function tickColumn<Item extends DataTableRecord>(translator: Translator) {
  const t = adminT(translator);
  return selectionColumn<Item>({
    all: t('bulk_actions.select_all'),
    row: () => t('bulk_actions.select_row'),
  });
}
