import { useAdminApiKeys } from '@orvelle/app-core/admin/queries/api-keys.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useModals } from '@orvelle/app-core/seams/seams.tsx';
import { useTableView } from '@orvelle/app-core/tables/use-table-view.ts';
import { config } from '@orvelle/config/app-config.ts';
import { KeyRound } from 'lucide-react';
import { useMemo } from 'react';
import { EmptyState } from '../../../components/ui/empty-state.tsx';
import { useDataTable } from '../../../hooks/use-data-table.ts';
import { AdminDataTable } from '../../_shared/table/admin-data-table.tsx';
import { AdminFrame, type AdminScreenProps } from '../admin-frame.tsx';
import { useAdminTable } from '../use-admin-table.tsx';
import { createAdminApiKeyColumns, maskedPrefix, ownerLabel } from './api-key-columns.tsx';

const DEFAULT_PAGE_SIZE = 25;
const SORT_KEYS = ['createdAt', 'lastRequest'];

export function AdminApiKeysScreen({ children }: AdminScreenProps) {
  const t = useTranslations('screens.admin.api_keys');
  return (
    <AdminFrame chrome={children} title={t('title')} description={t('description')}>
      {config.apiKeys.enabled ? <KeysTable /> : <EmptyState icon={KeyRound} title={t('not_enabled')} />}
    </AdminFrame>
  );
}

function KeysTable() {
  const t = useTranslations('screens.admin.api_keys');
  const { open } = useModals();
  const view = useTableView(DEFAULT_PAGE_SIZE, SORT_KEYS);
  const list = useAdminApiKeys(view.query);
  const shell = useAdminTable(list, view);

  const adminT = useTranslations('screens.admin');
  const { sortState, handleSort } = view;
  const columns = useMemo(
    () =>
      createAdminApiKeyColumns(adminT, {
        sortState,
        onSortAction: handleSort,
        onRevokeAction: (key) =>
          open('admin-revoke-api-key', {
            keyId: key.id,
            keyName: key.name ?? '',
            keyPrefix: maskedPrefix(key),
            ownerLabel: ownerLabel(key),
          }),
      }),
    [adminT, sortState, handleSort, open],
  );
  const table = useDataTable({
    data: list.rows,
    columns,
    manualSorting: true,
    enableSorting: false,
    enableFiltering: false,
  });

  return <AdminDataTable {...shell} table={table} emptyIcon={KeyRound} emptyText={t('no_keys')} />;
}
