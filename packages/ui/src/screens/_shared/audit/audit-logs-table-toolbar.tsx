import type { AuditLogEntry } from '@orvelle/app-core/admin/admin-rows.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import { DataTableColumnToggle } from '../table/data-table-column-toggle.tsx';
import type { DataTable } from '../table/data-table-features.ts';
import { DataTableFilters, type DataTableFilterValues } from '../table/data-table-filters.tsx';

const ACTIONS: Record<string, MessageKey> = {
  all: 'screens.audit.filters.all_actions',
  'user.deleted': 'screens.audit.actions.user_deleted',
  'user.banned': 'screens.audit.actions.user_banned',
  'billing.credits_set': 'screens.audit.actions.credits_set',
  'billing.credits_added': 'screens.audit.actions.credits_added',
  'auth.login_success': 'screens.audit.actions.login',
  'organization.deleted': 'screens.audit.actions.org_deleted',
};

const ENTITY_TYPES: Record<string, MessageKey> = {
  all: 'screens.audit.filters.all_entities',
  user: 'screens.table.entity_types.user',
  organization: 'screens.table.entity_types.organization',
};

interface AuditLogsTableToolbarProps {
  table: DataTable<AuditLogEntry>;
  actionFilter: string;
  onActionFilterChangeAction(action: string): void;
  entityTypeFilter: string;
  onEntityTypeFilterChangeAction(entityType: string): void;
  subtitle?: string;
}

export function AuditLogsTableToolbar({ table, subtitle, ...filter }: AuditLogsTableToolbarProps) {
  const t = useTranslations();
  const optionsOf = (labels: Record<string, MessageKey>) =>
    Object.entries(labels).map(([value, key]) => ({ value, label: t(key) }));

  function change({ action = 'all', entityType = 'all' }: DataTableFilterValues) {
    filter.onActionFilterChangeAction(action);
    filter.onEntityTypeFilterChangeAction(entityType);
  }

  return (
    <div className="flex flex-wrap items-center gap-2">
      <p className="grow text-muted-foreground">{subtitle ?? t('screens.audit.subtitle')}</p>
      <DataTableFilters
        filters={[
          { id: 'action', label: t('screens.audit.filters.action'), options: optionsOf(ACTIONS) },
          {
            id: 'entityType',
            label: t('screens.audit.filters.entity_type'),
            options: optionsOf(ENTITY_TYPES),
          },
        ]}
        value={{ action: filter.actionFilter, entityType: filter.entityTypeFilter }}
        onChangeAction={change}
        onClearAction={() => change({})}
      />
      <DataTableColumnToggle table={table} />
    </div>
  );
}
