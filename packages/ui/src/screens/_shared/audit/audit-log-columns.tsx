import type { AuditLogEntry } from '@orvelle/app-core/admin/admin-rows.ts';
import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { Badge } from '../../../components/ui/badge.tsx';
import { createDataTableColumnHelper, type DataTableColumns } from '../table/data-table-features.ts';
import { EntityCell } from '../table/entity-cell.tsx';
import { LocalDate, NO_VALUE } from '../table/local-date.tsx';
import { SortableColumnHeader, type SortOrder } from '../table/sort-headers.tsx';
import { formatAction, getActionBadgeVariant } from './audit-action.ts';
import { AuditActorCell } from './audit-actor-cell.tsx';

export interface AuditLogColumnOptions {
  translator: Translator;
  sortState: { sortBy?: string; sortOrder?: SortOrder };
  onSortAction(sortKey: string, order: SortOrder | undefined): void;
  onEntityClickAction(entityId: string, entityType: string): void;
  /** The entity whose details are being read. */
  loadingEntityId: string | null;
}

export const auditLogDefaultVisibleColumns = {
  timestamp: true,
  action: true,
  actorEmail: true,
  entityType: true,
  ipAddress: true,
};

const column = createDataTableColumnHelper<AuditLogEntry>();

export function createAuditLogColumns(options: AuditLogColumnOptions): DataTableColumns<AuditLogEntry> {
  const { translator, sortState, onSortAction, onEntityClickAction, loadingEntityId } = options;
  const { t } = translator;
  const sortable = (sortKey: string, title: string) => () => (
    <SortableColumnHeader
      title={title}
      sortKey={sortKey}
      currentSortBy={sortState.sortBy}
      currentSortOrder={sortState.sortOrder}
      onSortAction={onSortAction}
    />
  );

  return column.columns([
    column.accessor('timestamp', {
      header: sortable('timestamp', t('screens.audit.columns.timestamp')),
      cell: ({ getValue }) => (
        <div className="figures grid">
          <LocalDate value={getValue()} />
          <LocalDate value={getValue()} timeOnly className="text-xs text-muted-foreground" />
        </div>
      ),
    }),
    column.accessor('action', {
      header: sortable('action', t('screens.audit.columns.action')),
      cell: ({ getValue }) => (
        <Badge variant={getActionBadgeVariant(getValue())}>{formatAction(getValue())}</Badge>
      ),
    }),
    column.accessor('actorEmail', {
      header: t('screens.audit.columns.actor'),
      cell: ({ row: { original } }) => <AuditActorCell {...original} translator={translator} />,
    }),
    column.accessor('entityType', {
      header: sortable('entityType', t('screens.audit.columns.entity')),
      cell: ({ row: { original } }) => (
        <EntityCell
          {...original}
          translator={translator}
          clickable
          loading={loadingEntityId === original.entityId}
          onClickAction={onEntityClickAction}
        />
      ),
    }),
    column.accessor('ipAddress', {
      header: t('screens.audit.columns.ip_address'),
      cell: ({ getValue }) => (
        <span className="font-mono text-xs text-muted-foreground">{getValue() || NO_VALUE}</span>
      ),
    }),
  ]);
}
