import type { FeedbackItem } from '@orvelle/app-core/admin/admin-rows.ts';
import { useAdminFeedback, useUpdateFeedbackStatus } from '@orvelle/app-core/admin/feedback.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useTableView } from '@orvelle/app-core/tables/use-table-view.ts';
import { config } from '@orvelle/config/app-config.ts';
import { FEEDBACK_KINDS, FEEDBACK_STATUSES, type FeedbackStatus } from '@orvelle/config/feedback.ts';
import { MessageSquare } from 'lucide-react';
import { useCallback, useMemo, useState } from 'react';
import { EmptyState } from '../../../components/ui/empty-state.tsx';
import { useDataTable } from '../../../hooks/use-data-table.ts';
import { useWrite } from '../../../hooks/use-write.ts';
import { AdminDataTable } from '../../_shared/table/admin-data-table.tsx';
import { DataTableFilters, type DataTableFilterValues } from '../../_shared/table/data-table-filters.tsx';
import { AdminFrame, type AdminScreenProps } from '../admin-frame.tsx';
import { useAdminTable } from '../use-admin-table.tsx';
import { createFeedbackColumns } from './feedback-columns.tsx';
import { FeedbackDetailsSheet } from './feedback-details-sheet.tsx';
import { knownStatus } from './feedback-labels.tsx';

const DEFAULT_PAGE_SIZE = 25;
const ALL = 'all';

const statusFilterOf = ({ status }: DataTableFilterValues) => knownStatus(status);
const kindFilterOf = ({ kind }: DataTableFilterValues) => FEEDBACK_KINDS.find((known) => known === kind);

export function AdminFeedbackScreen({ children }: AdminScreenProps) {
  const t = useTranslations('screens.admin.feedback');
  return (
    <AdminFrame chrome={children} title={t('title')} description={t('description')}>
      {config.feedback.enabled ? <Inbox /> : <EmptyState icon={MessageSquare} title={t('not_enabled')} />}
    </AdminFrame>
  );
}

function Inbox() {
  const t = useTranslations('screens.admin.feedback');
  const view = useTableView(DEFAULT_PAGE_SIZE);
  const [filters, setFilters] = useState<DataTableFilterValues>({});
  const filter = view.fromFirstPage(setFilters);
  const list = useAdminFeedback({
    ...view.query,
    status: statusFilterOf(filters),
    kind: kindFilterOf(filters),
  });
  const shell = useAdminTable(list, view);
  const { show, sheet } = useFeedbackSheet();

  const adminT = useTranslations('screens.admin');
  const columns = useMemo(() => createFeedbackColumns(adminT, show), [adminT, show]);
  const table = useDataTable({ data: list.rows, columns, enableSorting: false, enableFiltering: false });
  const statuses = FEEDBACK_STATUSES.map((value) => ({ value, label: t(`statuses.${value}`) }));
  const kinds = FEEDBACK_KINDS.map((value) => ({ value, label: t(`kinds.${value}`) }));

  return (
    <AdminDataTable
      {...shell}
      table={table}
      emptyIcon={MessageSquare}
      emptyText={t('no_items')}
      onRowClickAction={(row) => show(row.original)}
      details={<FeedbackDetailsSheet {...sheet} />}
      toolbar={
        <div className="flex justify-end">
          <DataTableFilters
            filters={[
              {
                id: 'status',
                label: t('filters.status'),
                options: [{ value: ALL, label: t('filters.all_statuses') }, ...statuses],
              },
              {
                id: 'kind',
                label: t('filters.kind'),
                options: [{ value: ALL, label: t('filters.all_kinds') }, ...kinds],
              },
            ]}
            value={filters}
            onChangeAction={filter}
            onClearAction={() => filter({})}
          />
        </div>
      }
    />
  );
}

/** The sheet keeps a copy of its item, which a change of status may take out of the table. */
function useFeedbackSheet() {
  const t = useTranslations('screens.admin.feedback.toasts');
  const [item, setItem] = useState<FeedbackItem | null>(null);
  const [open, onOpenChange] = useState(false);
  const write = useWrite({ open });
  const updateStatus = useUpdateFeedbackStatus();

  const show = useCallback((shown: FeedbackItem) => {
    setItem(shown);
    onOpenChange(true);
  }, []);

  async function onStatusChangeAction({ id }: FeedbackItem, status: FeedbackStatus) {
    const words = { success: t('status_updated'), failed: t('status_failed') };
    if ((await write.runMutation(() => updateStatus(id, status), words)) === 'ok')
      setItem((shown) => (shown?.id === id ? { ...shown, status } : shown));
  }

  return { show, sheet: { item, open, onOpenChange, onStatusChangeAction, isUpdating: write.isBusy } };
}
