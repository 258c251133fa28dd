import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import {
  notificationHref,
  ROW_FOLLOWS_LINK,
} from '@orvelle/app-core/notifications/notification-destination.ts';
import { useNotificationLinks } from '@orvelle/app-core/notifications/use-notification-links.ts';
import { useNotificationsFeed } from '@orvelle/app-core/notifications/use-notifications-feed.ts';
import type { NotificationRecord } from '@orvelle/app-core/seams/notifications-seam.ts';
import { useHostSeam, useNavigationSeam } from '@orvelle/app-core/seams/seams.tsx';
import { Inbox } from 'lucide-react';
import { toast } from 'sonner';
import { NotificationItem } from '../../components/notifications/notification-item.tsx';
import { NotificationsLoadingBlock } from '../../components/notifications/notifications-loading-block.tsx';
import { Button } from '../../components/ui/button.tsx';
import { Card } from '../../components/ui/card.tsx';
import { EmptyState } from '../../components/ui/empty-state.tsx';
import { PageContent, PageHeader } from '../../components/ui/page.tsx';
import { ReadFailure } from './read-failure.tsx';

export function NotificationsScreen() {
  const t = useTranslations();
  const { chromeDrawsTitle } = useHostSeam();
  return (
    <PageContent className="flex max-w-3xl flex-col gap-6">
      {!chromeDrawsTitle && <PageHeader title={t('screens.notifications.title')} />}
      <Feed />
    </PageContent>
  );
}

function Feed() {
  const t = useTranslations();
  const { notifications, isLoading, hasFailed, hasMore, loadMore, retry, dismissNotification } =
    useNotificationsFeed();
  const open = useOpenNotification();

  if (notifications.length === 0) {
    if (isLoading) return <NotificationsLoadingBlock />;
    if (hasFailed) {
      return <ReadFailure title={t('screens.notifications.load_failed')} onRetry={retry} />;
    }
    if (!hasMore) {
      return (
        <EmptyState
          surface="notifications"
          icon={Inbox}
          title={t('screens.notifications.no_notifications')}
          description={t('screens.notifications.no_notifications_hint')}
        />
      );
    }
  }

  async function showMore() {
    if (await loadMore()) return;
    toast.error(t('screens.notifications.load_more_failed'), { id: 'notifications-load-more-failed' });
  }

  const labels = {
    dismiss: t('screens.notifications.dismiss'),
    dismissFailed: t('screens.notifications.delete_failed'),
  };
  return (
    <>
      <Card className="overflow-hidden py-0">
        <ul className="divide-y">
          {notifications.map((notification) => (
            <NotificationItem
              key={notification.id}
              notification={notification}
              showFullMessage
              labels={labels}
              onClickAction={() => open(notification)}
              onDismissAction={() => dismissNotification(notification.id)}
            />
          ))}
        </ul>
      </Card>
      {hasMore && (
        <Button variant="secondary" loading={isLoading} onClick={showMore} className="self-center">
          {t(isLoading ? 'screens.notifications.loading' : 'screens.notifications.load_more')}
        </Button>
      )}
    </>
  );
}

function useOpenNotification() {
  const navigation = useNavigationSeam();
  const links = useNotificationLinks();
  return ({ id, type, link }: NotificationRecord) => {
    const destination = ROW_FOLLOWS_LINK.has(type) ? links.resolve(link) : null;
    if (destination) links.follow(destination);
    else navigation.push(notificationHref(id));
  };
}
