import type { AdminOrganizationRow } from '@orvelle/app-core/admin/admin-rows.ts';
import { useAdminOrganizations } from '@orvelle/app-core/admin/queries/organizations.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useModals } from '@orvelle/app-core/seams/seams.tsx';
import { useRowSheet } from '@orvelle/app-core/tables/use-row-sheet.ts';
import { useTableSearch } from '@orvelle/app-core/tables/use-table-search.ts';
import { useTableView } from '@orvelle/app-core/tables/use-table-view.ts';
import { Building2 } from 'lucide-react';
import { useCallback, useMemo } from 'react';
import { useDataTable } from '../../../hooks/use-data-table.ts';
import { AdminDataTable } from '../../_shared/table/admin-data-table.tsx';
import { AdminFrame, type AdminScreenProps } from '../admin-frame.tsx';
import { useAdminTable } from '../use-admin-table.tsx';
import { adminOrgDefaultVisibleColumns, createAdminOrgColumns } from './org-columns.tsx';
import { OrgDetailsSheet } from './org-details-sheet.tsx';
import { OrgsTableToolbar } from './orgs-table-toolbar.tsx';

const DEFAULT_PAGE_SIZE = 10;

export function AdminOrganizationsScreen({ children }: AdminScreenProps) {
  const t = useTranslations('screens.admin.organizations');
  const { open } = useModals();
  const view = useTableView(DEFAULT_PAGE_SIZE);
  const search = useTableSearch<'name' | 'slug'>('name', view);
  const query = { ...view.query, ...search.query };
  const list = useAdminOrganizations(query);
  const shell = useAdminTable(list, view);
  const details = useRowSheet(list.rows);

  const adminT = useTranslations('screens.admin');
  const deleteOne = useCallback(
    (organization: AdminOrganizationRow) => open('delete-org', { organization }),
    [open],
  );
  const table = useDataTable({
    data: list.rows,
    columns: useMemo(() => createAdminOrgColumns(adminT, deleteOne), [adminT, deleteOne]),
    defaultVisibility: adminOrgDefaultVisibleColumns,
    enableRowSelection: true,
    selectionScope: query,
  });
  const organizationIds = table.getFilteredSelectedRowModel().rows.map(({ id }) => id);

  const onDeletedAction = () => table.resetRowSelection(true);

  return (
    <AdminFrame chrome={children} title={t('title')} description={t('description')}>
      <AdminDataTable
        {...shell}
        table={table}
        showSelection
        emptyIcon={Building2}
        emptyText={t('no_organizations')}
        emptyHint={t('no_organizations_hint')}
        onRowClickAction={(row) => details.show(row.original)}
        toolbar={
          <OrgsTableToolbar
            table={table}
            search={search}
            selectedCount={organizationIds.length}
            onBulkDeleteAction={() => open('bulk-delete-orgs', { organizationIds, onDeletedAction })}
          />
        }
        details={<OrgDetailsSheet {...details.sheet} organization={details.row} onDeleteAction={deleteOne} />}
      />
    </AdminFrame>
  );
}
