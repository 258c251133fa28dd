import type { AdminOrganizationRow } from '@orvelle/app-core/admin/admin-rows.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { getInitials } from '@orvelle/utils/helpers/initials.ts';
import { Trash2 } from 'lucide-react';
import { DropdownMenuItem } from '../../../components/ui/dropdown-menu.tsx';
import {
  createDataTableColumnHelper,
  type DataTableColumns,
} from '../../_shared/table/data-table-features.ts';
import { LocalDate } from '../../_shared/table/local-date.tsx';
import { type AdminTranslate, sortedOnPage, tickColumn } from '../column-headers.tsx';
import { EntityAvatar } from '../entity-avatar.tsx';
import { MENU_COLUMN, NAME_COLUMN, RowMenu } from '../row-menu.tsx';

export const adminOrgDefaultVisibleColumns = { createdAt: false };

const FIGURE = { className: 'figures text-right' };

const column = createDataTableColumnHelper<AdminOrganizationRow>();

export function createAdminOrgColumns(
  t: AdminTranslate,
  onDeleteAction: (organization: AdminOrganizationRow) => void,
): DataTableColumns<AdminOrganizationRow> {
  return column.columns([
    tickColumn<AdminOrganizationRow>(t),
    column.accessor('name', {
      header: sortedOnPage(t('organizations.columns.name')),
      enableHiding: false,
      meta: { className: `pl-1.5 ${NAME_COLUMN.className}` },
      cell: ({
        row: {
          original: { name, slug, logo },
        },
      }) => (
        <div className="flex items-center gap-2">
          <EntityAvatar image={logo} name={name} initials={getInitials(name)} />
          <div className="grid max-w-64 min-w-24">
            <span title={name} className="truncate font-medium">
              {name}
            </span>
            <span className="truncate text-xs text-muted-foreground md:hidden">{slug}</span>
          </div>
        </div>
      ),
    }),
    column.accessor('slug', {
      header: sortedOnPage(t('organizations.columns.slug')),
      cell: ({ getValue }) => (
        <div title={getValue()} className="max-w-56 truncate text-muted-foreground">
          {getValue()}
        </div>
      ),
    }),
    column.accessor('memberCount', {
      header: sortedOnPage(t('organizations.columns.members')),
      meta: FIGURE,
    }),
    column.accessor('createdAt', {
      header: sortedOnPage(t('organizations.columns.created_at')),
      meta: FIGURE,
      cell: ({ getValue }) => <LocalDate value={getValue()} />,
    }),
    column.display({
      id: 'actions',
      meta: MENU_COLUMN,
      cell: ({ row }) => <OrgsTableRowActions onDelete={() => onDeleteAction(row.original)} />,
    }),
  ]);
}

function OrgsTableRowActions({ onDelete }: { onDelete(): void }) {
  const t = useTranslations('screens.admin.organizations.actions');
  return (
    <RowMenu label={t('title')} isHeaded>
      <DropdownMenuItem variant="destructive" onClick={onDelete}>
        <Trash2 />
        {t('delete')}
      </DropdownMenuItem>
    </RowMenu>
  );
}
