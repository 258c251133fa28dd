import type { FeedbackItem } from '@orvelle/app-core/admin/admin-rows.ts';
import { Button } from '../../../components/ui/button.tsx';
import {
  createDataTableColumnHelper,
  type DataTableColumns,
} from '../../_shared/table/data-table-features.ts';
import { LocalDate } from '../../_shared/table/local-date.tsx';
import type { AdminTranslate } from '../column-headers.tsx';
import { FeedbackLabel, FeedbackStatusBadge } from './feedback-labels.tsx';

const column = createDataTableColumnHelper<FeedbackItem>();

export function createFeedbackColumns(
  t: AdminTranslate,
  onOpenAction: (item: FeedbackItem) => void,
): DataTableColumns<FeedbackItem> {
  return column.columns([
    column.accessor('title', {
      header: t('feedback.columns.title'),
      meta: { className: 'w-full max-w-0 min-w-48' },
      cell: ({ getValue }) => <div className="truncate font-medium">{getValue()}</div>,
    }),
    column.accessor('kind', {
      header: t('feedback.columns.kind'),
      cell: ({ getValue }) => <FeedbackLabel group="kinds" value={getValue()} />,
    }),
    column.accessor('status', {
      header: t('feedback.columns.status'),
      cell: ({ getValue }) => <FeedbackStatusBadge status={getValue()} />,
    }),
    column.accessor('userEmail', {
      header: t('feedback.columns.from'),
      cell: ({ row: { original: item } }) => (
        <div className="grid w-max max-w-48">
          <span className="truncate">
            {item.userName || item.userEmail || t('feedback.details.unknown_sender')}
          </span>
          {item.userName && <span className="truncate text-xs text-muted-foreground">{item.userEmail}</span>}
        </div>
      ),
    }),
    column.accessor('surface', {
      header: t('feedback.columns.surface'),
      meta: { className: 'text-muted-foreground' },
      cell: ({ getValue }) => <FeedbackLabel group="surfaces" value={getValue()} />,
    }),
    column.accessor('createdAt', {
      header: t('feedback.columns.created'),
      meta: { className: 'figures text-muted-foreground' },
      cell: ({ getValue }) => <LocalDate value={getValue()} />,
    }),
    column.display({
      id: 'actions',
      cell: ({ row }) => (
        <Button variant="ghost" size="sm" onClick={() => onOpenAction(row.original)}>
          {t('feedback.open')}
        </Button>
      ),
    }),
  ]);
}
