import { createNotificationsClient } from '@orvelle/app-core/notifications/notifications-client.ts';
import type { NotificationsSeam } from '@orvelle/app-core/seams/notifications-seam.ts';
import { toast } from 'sonner';
import { api } from '../../lib/api.ts';
import { activeLocaleMessage } from '../../lib/messages.ts';

/** The label is asked for at each toast, since the sink outlives a change of locale. */
const createNotificationToastSink = (getActionLabel: () => string): NotificationsSeam['toasts'] => ({
  show({ title, description, onAction }) {
    toast.info(title, { description, action: { label: getActionLabel(), onClick: () => onAction() } });
  },
});

const notificationsClient = createNotificationsClient(api);

export const notificationsSeam: NotificationsSeam = {
  client: notificationsClient,
  toasts: createNotificationToastSink(() => activeLocaleMessage('notifications.toast.view')),
};
