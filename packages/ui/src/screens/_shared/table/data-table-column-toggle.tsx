import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Columns3 } from 'lucide-react';
import { Button } from '../../../components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../../../components/ui/dropdown-menu.tsx';
import type { DataTable, DataTableRecord } from './data-table-features.ts';

interface DataTableColumnToggleProps<Item extends DataTableRecord> {
  table: DataTable<Item>;
}

export function DataTableColumnToggle<Item extends DataTableRecord>({
  table,
}: DataTableColumnToggleProps<Item>) {
  const t = useTranslations('screens.table');
  const columns = table.getAllColumns().filter((column) => column.accessorFn && column.getCanHide());
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="outline" />}>
        <Columns3 />
        {t('columns')}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-45">
        <DropdownMenuLabel>{t('toggle_columns')}</DropdownMenuLabel>
        <DropdownMenuSeparator />
        {columns.map((column) => (
          <DropdownMenuCheckboxItem
            key={column.id}
            className="capitalize"
            checked={column.getIsVisible()}
            onCheckedChange={(isVisible) => column.toggleVisibility(isVisible)}
          >
            {column.id}
          </DropdownMenuCheckboxItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
