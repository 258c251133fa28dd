import { useAdminAuditLogs } from '@orvelle/app-core/admin/queries/audit-logs.ts';
import { entityTypeParam } from '@orvelle/app-core/admin/queries/list-query.ts';
import { useEntityDetailsSheet } from '@orvelle/app-core/admin/use-entity-details-sheet.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useTableView } from '@orvelle/app-core/tables/use-table-view.ts';
import { useState } from 'react';
import { AuditLogsDataTable } from '../../_shared/audit/audit-logs-data-table.tsx';
import { AuditLogsTableToolbar } from '../../_shared/audit/audit-logs-table-toolbar.tsx';
import { AdminFrame, type AdminScreenProps } from '../admin-frame.tsx';
import { EntitySheets } from '../entity-sheets.tsx';
import { useAdminTable } from '../use-admin-table.tsx';

const DEFAULT_PAGE_SIZE = 25;
const SORT_KEYS = ['timestamp', 'action', 'entityType'];

export function AdminAuditLogsScreen({ children }: AdminScreenProps) {
  const t = useTranslations('screens.admin.audit_logs');
  const view = useTableView(DEFAULT_PAGE_SIZE, SORT_KEYS);
  const [action, setAction] = useState('all');
  const [entityType, setEntityType] = useState('all');
  const list = useAdminAuditLogs({ ...view.query, action, entityType: entityTypeParam(entityType) });
  const { totalItems, ...shell } = useAdminTable(list, view);
  const entity = useEntityDetailsSheet();

  return (
    <AdminFrame chrome={children} title={t('title')} description={t('description')}>
      <AuditLogsDataTable
        {...shell}
        data={list.rows}
        totalLogs={totalItems}
        sortState={view.sortState}
        onSortAction={view.handleSort}
        onEntityClickAction={entity.handleEntityClick}
        loadingEntityId={entity.loadingEntityId}
        toolbar={(table) => (
          <AuditLogsTableToolbar
            table={table}
            actionFilter={action}
            onActionFilterChangeAction={view.fromFirstPage(setAction)}
            entityTypeFilter={entityType}
            onEntityTypeFilterChangeAction={view.fromFirstPage(setEntityType)}
          />
        )}
        details={<EntitySheets entity={entity} />}
      />
    </AdminFrame>
  );
}
