import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { notificationHref } from '@orvelle/app-core/notifications/notification-destination.ts';
import { notificationCharLimit } from '@orvelle/app-core/notifications/notification-settings.ts';
import { routes } from '@orvelle/config/routes.ts';
import { SharedNotificationsControl } from '@orvelle/ui/components/notifications/shared-notifications-control.tsx';
import { Link } from '@tanstack/react-router';
import { router } from '../../router.ts';

export function NotificationsControl() {
  const t = useTranslations('notifications');
  return (
    <SharedNotificationsControl
      labels={{
        open: t('open'),
        title: t('title'),
        empty: t('empty'),
        loadFailed: t('load_failed'),
        dismiss: t('dismiss'),
        dismissFailed: t('dismiss_failed'),
      }}
      formatUnreadCount={(count) => t('unread_notifications', { count })}
      charLimit={notificationCharLimit()}
      onNotificationClickAction={({ id }) => router.navigate({ to: notificationHref(id) })}
      renderViewAllLink={(props) => (
        <Link to={routes.notifications} activeOptions={{ exact: true }} {...props}>
          {t('view_all')}
        </Link>
      )}
      triggerClassName="text-sidebar-foreground hover:bg-sidebar-accent/60 popup-open:bg-sidebar-accent/60 dark:hover:bg-sidebar-accent/60"
    />
  );
}
