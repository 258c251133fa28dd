import type { AdminLedgerRow } from '@orvelle/app-core/admin/admin-rows.ts';
import { formatBillingAmount, formatBillingCredits } from '@orvelle/utils/helpers/credits.ts';
import { ledgerDescriptionAsMoney } from '@orvelle/utils/helpers/ledger-description.ts';
import { getBillingTypeBadgeVariant } from '@orvelle/utils/helpers/status-badges.ts';
import { Badge } from '../../../components/ui/badge.tsx';
import { cx } from '../../../lib/cx.ts';
import { type AuditLogColumnOptions, entityCellOf, LogTime } from '../../_shared/audit/audit-log-columns.tsx';
import {
  createDataTableColumnHelper,
  type DataTableColumns,
} from '../../_shared/table/data-table-features.ts';
import { sortedByService } from '../../_shared/table/sort-headers.tsx';
import type { AdminTranslate } from '../column-headers.tsx';

export const LEDGER_TYPES = [
  'credit_purchase',
  'credit_usage',
  'credit_adjustment',
  'refund',
  'recurring_credits',
] as const;
const SOURCES = ['stripe', 'polar', 'revenuecat', 'admin', 'system'] as const;

const FIGURE = { className: 'figures text-right' };

const column = createDataTableColumnHelper<AdminLedgerRow>();

export function createAdminBillingColumns(
  t: AdminTranslate,
  options: AuditLogColumnOptions,
): DataTableColumns<AdminLedgerRow> {
  return column.columns([
    column.accessor('createdAt', {
      header: sortedByService('createdAt', t('billing_logs.columns.date'), options),
      cell: ({ getValue }) => <LogTime value={getValue()} />,
    }),
    column.accessor('entityType', {
      header: sortedByService('entityType', t('billing_logs.columns.entity'), options),
      cell: ({ row }) => entityCellOf(row.original, options),
    }),
    column.accessor('type', {
      header: sortedByService('type', t('billing_logs.columns.type'), options),
      cell({ getValue }) {
        const known = LEDGER_TYPES.find((type) => type === getValue());
        return (
          <Badge variant={getBillingTypeBadgeVariant(getValue())}>
            {known ? t(`billing_logs.types.${known}`) : getValue()}
          </Badge>
        );
      },
    }),
    column.accessor('description', {
      header: t('billing_logs.columns.description'),
      cell: ({ getValue }) => (
        <p className="min-w-44 whitespace-normal wrap-anywhere">{ledgerDescriptionAsMoney(getValue())}</p>
      ),
    }),
    column.accessor('amount', {
      header: sortedByService('amount', t('billing_logs.columns.amount'), options),
      meta: FIGURE,
      cell: ({ getValue }) => (
        <span className={cx('font-medium', Number(getValue()) >= 0 ? 'text-primary' : 'text-destructive')}>
          {formatBillingAmount(getValue())}
        </span>
      ),
    }),
    column.accessor('creditsAfter', {
      header: t('billing_logs.columns.credits'),
      meta: FIGURE,
      cell: ({ getValue }) => (
        <span className="text-muted-foreground">{formatBillingCredits(getValue())}</span>
      ),
    }),
    column.accessor('source', {
      header: t('billing_logs.columns.source'),
      cell({ getValue }) {
        const known = SOURCES.find((source) => source === getValue());
        return <Badge variant="outline">{known ? t(`billing_logs.sources.${known}`) : getValue()}</Badge>;
      },
    }),
  ]);
}
