import type { AdminOrganizationRow } from '@orvelle/app-core/admin/admin-rows.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { TableSearch } from '@orvelle/app-core/tables/use-table-search.ts';
import { DataTableColumnToggle } from '../../_shared/table/data-table-column-toggle.tsx';
import type { DataTable } from '../../_shared/table/data-table-features.ts';
import { SearchToolbar } from '../search-toolbar.tsx';

interface OrgsTableToolbarProps {
  table: DataTable<AdminOrganizationRow>;
  search: TableSearch<'name' | 'slug'>;
  selectedCount: number;
  onBulkDeleteAction(): void;
}

export function OrgsTableToolbar({ table, ...toolbar }: OrgsTableToolbarProps) {
  const t = useTranslations('screens.admin.organizations');
  return (
    <SearchToolbar
      {...toolbar}
      placeholder={t('search_placeholder')}
      fields={[
        { value: 'name', label: t('columns.name') },
        { value: 'slug', label: t('columns.slug') },
      ]}
    >
      <DataTableColumnToggle table={table} />
    </SearchToolbar>
  );
}
