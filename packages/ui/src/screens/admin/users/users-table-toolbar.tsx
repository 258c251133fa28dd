import type { AdminUserRow } from '@orvelle/app-core/admin/admin-rows.ts';
import type { AdminListQuery } from '@orvelle/app-core/admin/queries/list-query.ts';
import { isUserRole, userRoles } from '@orvelle/app-core/auth/roles.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { TableSearch } from '@orvelle/app-core/tables/use-table-search.ts';
import { DataTableColumnToggle } from '../../_shared/table/data-table-column-toggle.tsx';
import type { DataTable } from '../../_shared/table/data-table-features.ts';
import { DataTableFilters, type DataTableFilterValues } from '../../_shared/table/data-table-filters.tsx';
import { SearchToolbar } from '../search-toolbar.tsx';

export type UserFilters = Required<Pick<AdminListQuery, 'status' | 'role'>>;

interface UsersTableToolbarProps {
  table: DataTable<AdminUserRow>;
  search: TableSearch<'email' | 'name'>;
  filters: UserFilters;
  onFiltersChangeAction(filters: UserFilters): void;
  selectedCount: number;
  onBulkDeleteAction(): void;
}

export function UsersTableToolbar({
  table,
  filters,
  onFiltersChangeAction,
  ...toolbar
}: UsersTableToolbarProps) {
  const t = useTranslations('screens.admin.users');
  const change = ({ status, role }: DataTableFilterValues) =>
    onFiltersChangeAction({
      status: status === 'active' || status === 'banned' ? status : 'all',
      role: isUserRole(role) ? role : 'all',
    });

  return (
    <SearchToolbar
      {...toolbar}
      placeholder={t('search_placeholder')}
      fields={[
        { value: 'email', label: t('columns.email') },
        { value: 'name', label: t('columns.name') },
      ]}
    >
      <DataTableFilters
        filters={[
          {
            id: 'status',
            label: t('columns.status'),
            options: [
              { value: 'all', label: t('filters.all_statuses') },
              { value: 'active', label: t('status.active') },
              { value: 'banned', label: t('status.banned') },
            ],
          },
          {
            id: 'role',
            label: t('columns.role'),
            options: [
              { value: 'all', label: t('filters.all_roles') },
              ...userRoles.map((role) => ({ value: role, label: role })),
            ],
          },
        ]}
        value={filters}
        onChangeAction={change}
        onClearAction={() => change({})}
      />
      <DataTableColumnToggle table={table} />
    </SearchToolbar>
  );
}
