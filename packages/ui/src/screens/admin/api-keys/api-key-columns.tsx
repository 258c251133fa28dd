import type { AdminApiKeyRow } from '@orvelle/app-core/admin/admin-rows.ts';
import { getApiKeyStatus, getApiKeyStatusBadgeVariant } from '@orvelle/utils/helpers/status-badges.ts';
import { Trash2 } from 'lucide-react';
import { Badge } from '../../../components/ui/badge.tsx';
import { DropdownMenuItem } from '../../../components/ui/dropdown-menu.tsx';
import {
  createDataTableColumnHelper,
  type DataTableColumns,
} from '../../_shared/table/data-table-features.ts';
import { LocalDate } from '../../_shared/table/local-date.tsx';
import { type ServiceSort, sortedByService } from '../../_shared/table/sort-headers.tsx';
import { KeyChip } from '../../api-keys/key-chip.tsx';
import type { AdminTranslate } from '../column-headers.tsx';
import { MENU_COLUMN, RowMenu } from '../row-menu.tsx';

export const maskedPrefix = ({ start, prefix }: AdminApiKeyRow) => (start ? `${start}...` : (prefix ?? ''));

export const ownerLabel = (key: AdminApiKeyRow) => key.ownerName || key.ownerEmail || key.userId;

const statusOf = ({ enabled }: AdminApiKeyRow) => getApiKeyStatus({ enabled: enabled ?? true });

const DATE = { className: 'figures text-muted-foreground' };

const column = createDataTableColumnHelper<AdminApiKeyRow>();

interface ApiKeyColumnOptions extends ServiceSort {
  onRevokeAction(key: AdminApiKeyRow): void;
}

export function createAdminApiKeyColumns(
  t: AdminTranslate,
  options: ApiKeyColumnOptions,
): DataTableColumns<AdminApiKeyRow> {
  return column.columns([
    column.accessor('name', {
      header: t('api_keys.columns.name'),
      cell: ({ getValue }) => <div className="max-w-56 truncate font-medium">{getValue()}</div>,
    }),
    column.accessor(maskedPrefix, {
      id: 'keyPrefix',
      header: t('api_keys.columns.key'),
      cell: ({ getValue }) => <KeyChip>{getValue()}</KeyChip>,
    }),
    column.accessor('ownerName', {
      header: t('api_keys.columns.owner'),
      cell: ({ row: { original: key } }) => (
        <div className="grid w-max max-w-56">
          <span className="truncate">{key.ownerName || key.userId}</span>
          {key.ownerEmail && <span className="truncate text-xs text-muted-foreground">{key.ownerEmail}</span>}
        </div>
      ),
    }),
    column.accessor('createdAt', {
      header: sortedByService('createdAt', t('api_keys.columns.created'), options),
      meta: DATE,
      cell: ({ getValue }) => <LocalDate value={getValue()} />,
    }),
    column.accessor('lastRequest', {
      header: sortedByService('lastRequest', t('api_keys.columns.last_used'), options),
      meta: DATE,
      cell: ({ getValue }) => (getValue() ? <LocalDate value={getValue()} /> : t('api_keys.status.never')),
    }),
    column.accessor(statusOf, {
      id: 'enabled',
      header: t('api_keys.columns.status'),
      cell: ({ getValue }) => (
        <Badge variant={getApiKeyStatusBadgeVariant(getValue())}>{t(`api_keys.status.${getValue()}`)}</Badge>
      ),
    }),
    column.display({
      id: 'actions',
      meta: MENU_COLUMN,
      cell: ({ row: { original: key } }) =>
        statusOf(key) === 'active' && (
          <RowMenu label={t('api_keys.row_actions')}>
            <DropdownMenuItem variant="destructive" onClick={() => options.onRevokeAction(key)}>
              <Trash2 />
              {t('api_keys.revoke')}
            </DropdownMenuItem>
          </RowMenu>
        ),
    }),
  ]);
}
