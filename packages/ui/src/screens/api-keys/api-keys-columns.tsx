import type { ApiKeyRow } from '@orvelle/app-core/api-keys/api-keys.ts';
import type { Translate } from '@orvelle/app-core/i18n/t-dynamic.ts';
import type { KeyIn } from '@orvelle/i18n/lib/message-key.ts';
import { getApiKeyStatus, getApiKeyStatusBadgeVariant } from '@orvelle/utils/helpers/status-badges.ts';
import { Ban, Ellipsis } from 'lucide-react';
import { Badge } from '../../components/ui/badge.tsx';
import { Button } from '../../components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '../../components/ui/dropdown-menu.tsx';
import { createDataTableColumnHelper, type DataTableColumns } from '../_shared/table/data-table-features.ts';
import { LocalDate } from '../_shared/table/local-date.tsx';
import { KeyChip } from './key-chip.tsx';

const column = createDataTableColumnHelper<ApiKeyRow>();

const DAY = { className: 'figures text-muted-foreground' };

export function createApiKeysColumns(
  t: Translate<KeyIn<'screens.apiKeys'>>,
  onRevoke: (key: ApiKeyRow) => void,
): DataTableColumns<ApiKeyRow> {
  return column.columns([
    column.accessor('name', {
      header: t('columns.name'),
      meta: { className: 'w-2/5 min-w-22 whitespace-normal' },
      cell: ({
        row: {
          original: { name, ai, mcp },
        },
      }) => (
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="font-medium wrap-anywhere">{name}</span>
          {ai && <Badge variant="secondary">{t('ai_badge')}</Badge>}
          {mcp && <Badge variant="secondary">{t('mcp_badge')}</Badge>}
        </div>
      ),
    }),
    column.accessor('keyPrefix', {
      header: t('columns.key'),
      cell: ({ getValue }) => <KeyChip>{getValue()}</KeyChip>,
    }),
    column.accessor('createdAt', {
      header: t('columns.created'),
      meta: DAY,
      cell: ({ getValue }) => <LocalDate value={getValue()} />,
    }),
    column.accessor('lastUsedAt', {
      header: t('columns.last_used'),
      meta: DAY,
      cell: ({ getValue }) => (getValue() ? <LocalDate value={getValue()} /> : t('status.never')),
    }),
    column.accessor('enabled', {
      header: t('columns.status'),
      cell: ({ row }) => {
        const status = getApiKeyStatus(row.original);
        return <Badge variant={getApiKeyStatusBadgeVariant(status)}>{t(`status.${status}`)}</Badge>;
      },
    }),
    column.display({
      id: 'actions',
      meta: { className: 'pl-0 @max-[720px]/main:pl-2' },
      cell: ({ row: { original } }) =>
        original.enabled && (
          <DropdownMenu>
            <DropdownMenuTrigger
              aria-label={t('row_actions')}
              render={<Button variant="ghost" size="icon-sm" />}
            >
              <Ellipsis />
            </DropdownMenuTrigger>
            <DropdownMenuContent align="end">
              <DropdownMenuItem variant="destructive" onClick={() => onRevoke(original)}>
                <Ban />
                {t('revoke')}
              </DropdownMenuItem>
            </DropdownMenuContent>
          </DropdownMenu>
        ),
    }),
  ]);
}
