import { useEffect, useState } from 'react';
import type { NotificationRecord } from '../seams/notifications-seam.ts';
import { logFailure } from './log-failure.ts';
import { notificationsEnabled } from './notification-settings.ts';
import { useNotificationsController } from './use-notifications.ts';

type Detail = NotificationRecord | 'loading' | 'not-found' | 'failed';

/** The detail screen's state. It keeps its own copy, since no loaded page need hold the notification. */
export function useNotificationDetail(id: string) {
  const controller = useNotificationsController();
  const [detail, setDetail] = useState<Detail>(notificationsEnabled ? 'loading' : 'not-found');
  const [attempt, setAttempt] = useState(0);

  useEffect(() => {
    let isCurrent = true;
    async function read(): Promise<Detail> {
      const found = await controller.fetchNotificationById(id);
      if (isCurrent && found && !found.seen) {
        await controller.markAsSeen([id]).catch(logFailure('mark a notification seen'));
      }
      return found ?? 'not-found';
    }
    read().then(
      (answer) => isCurrent && setDetail(answer),
      () => isCurrent && setDetail('failed'),
    );
    return () => {
      isCurrent = false;
    };
  }, [controller, id, attempt]);

  const notification = typeof detail === 'string' ? null : detail;
  return {
    notification,
    isLoading: detail === 'loading',
    notFound: detail === 'not-found',
    hasFailed: detail === 'failed',
    retry() {
      setDetail('loading');
      setAttempt(attempt + 1);
    },
    dismiss: async () => notification !== null && controller.dismissNotification(notification.id),
  };
}
