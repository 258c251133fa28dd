import {
  useAdminAnnouncements,
  useAnnouncementSubscribers,
} from '@orvelle/app-core/admin/queries/announcements.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useLastPageWithRows } from '@orvelle/app-core/tables/use-last-page-with-rows.ts';
import { useTableView } from '@orvelle/app-core/tables/use-table-view.ts';
import { AdminFrame, type AdminScreenProps } from '../admin-frame.tsx';
import { ComposeCard } from './compose-card.tsx';
import { PastAnnouncementsCard } from './past-announcements-card.tsx';

const PAGE_SIZE = 10;

export function AdminAnnouncementsScreen({ children }: AdminScreenProps) {
  const t = useTranslations('screens.admin.announcements');
  const { counts } = useAnnouncementSubscribers();
  const { query, pager } = useTableView(PAGE_SIZE);
  const list = useAdminAnnouncements(query);
  useLastPageWithRows(list, pager);
  return (
    <AdminFrame chrome={children} title={t('title')} description={t('description')}>
      <ComposeCard counts={counts} />
      <PastAnnouncementsCard list={list} pager={pager} />
    </AdminFrame>
  );
}
