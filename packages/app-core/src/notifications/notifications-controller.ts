import { truncateText } from '@orvelle/utils/helpers/text.ts';
import type { NotificationPage, NotificationRecord, NotificationsSeam } from '../seams/notifications-seam.ts';
import { logFailure } from './log-failure.ts';
import { messageLine } from './message-text.ts';
import {
  NOTIFICATIONS_PAGE_LIMIT,
  notificationsEnabled,
  notificationsPollIntervalMs,
} from './notification-settings.ts';
import type { NotificationsStore } from './notifications-store.ts';
import { createUnseenTracker } from './unseen-tracker.ts';

const TOAST_DESCRIPTION_LENGTH = 80;

export interface ListRead {
  limit?: number;
  offset?: number;
  append?: boolean;
}

/** The reads and `markAsSeen` reject when no answer comes. The other calls never reject. */
export interface NotificationsController {
  /** Null when the service refused. A read that a later one has overtaken does not change the store. */
  fetchNotifications(read?: ListRead): Promise<NotificationPage | null>;
  fetchNotificationById(id: string): Promise<NotificationRecord | null>;
  fetchUnseenCount(): Promise<void>;
  /** Changes the count only. The rows keep their unseen look until `clearSeenHighlights`. */
  markAsSeen(ids: string[] | 'all'): Promise<void>;
  clearSeenHighlights(): void;
  dismissNotification(id: string): Promise<boolean>;
  initializeToastTracking(): Promise<void>;
  startPolling(): void;
  stopPolling(): void;
}

interface ControllerOptions extends NotificationsSeam {
  store: NotificationsStore;
  navigateToNotification(id: string): void;
}

export const computeHasMore = (loaded: number, total: number) => loaded < total;

const emptyNotificationPage = (): NotificationPage => ({ items: [], total: 0 });

export const createNotificationsController = notificationsEnabled
  ? createLiveController
  : createInertController;

function createLiveController({
  store,
  client,
  toasts,
  navigateToNotification,
}: ControllerOptions): NotificationsController {
  const tracker = createUnseenTracker({ store, client, onArrival: showToast });
  const fetchUnseenCount = () => tracker.readCount().catch(logFailure('fetch unseen count'));
  let pollTimer: ReturnType<typeof setInterval> | undefined;

  function showToast({ id, title, message }: NotificationRecord) {
    const isSameAccount = store.watchAccount();
    toasts.show({
      title,
      description: truncateText(messageLine(message), TOAST_DESCRIPTION_LENGTH),
      async onAction() {
        if (!isSameAccount()) return;
        // If this got no answer, the press still leads to the detail screen, which can say what is wrong.
        await tracker.markAsSeen([id]).catch(logFailure('mark a notification seen'));
        if (isSameAccount()) navigateToNotification(id);
      },
    });
  }

  async function fetchNotifications({
    limit = NOTIFICATIONS_PAGE_LIMIT,
    offset = 0,
    append = false,
  }: ListRead = {}): Promise<NotificationPage | null> {
    const isLatest = store.claimListRead();
    let page: NotificationPage | null = null;
    store.setIsLoading(true);
    try {
      page = await client.list({ limit, offset });
      if (!page || !isLatest()) return page;
      // A row was deleted while the page was read, so the page may begin one row too late.
      const held = store.getState().notifications.length;
      if (append && offset > held) return await fetchNotifications({ limit, offset: held, append });
      if (append) store.appendNotifications(page.items);
      else store.setNotifications(page.items);
      store.setTotal(page.total);
      return page;
    } finally {
      if (isLatest()) {
        store.setHasFailed(page === null);
        store.setIsLoading(false);
      }
    }
  }

  async function dismissNotification(id: string) {
    const isSameAccount = store.watchAccount();
    const isDeleted = await client.dismiss(id).catch(logFailure('dismiss a notification'));
    if (!isDeleted) return false;
    if (isSameAccount()) {
      const row = store.getState().notifications.find((held) => held.id === id);
      store.removeNotification(id);
      if (row && !row.seen) tracker.lowerCount(1);
    }
    return true;
  }

  return {
    fetchNotifications,
    fetchNotificationById: (id) => client.getById(id),
    fetchUnseenCount,
    markAsSeen: tracker.markAsSeen,
    clearSeenHighlights: store.markAllSeenLocally,
    dismissNotification,
    initializeToastTracking: tracker.seed,
    startPolling() {
      pollTimer ??= setInterval(fetchUnseenCount, notificationsPollIntervalMs);
    },
    stopPolling() {
      clearInterval(pollTimer);
      pollTimer = undefined;
    },
  };
}

function createInertController({ store }: ControllerOptions): NotificationsController {
  const doNothing = async () => {};
  return {
    fetchNotifications: async () => emptyNotificationPage(),
    fetchNotificationById: async () => null,
    fetchUnseenCount: doNothing,
    markAsSeen: doNothing,
    clearSeenHighlights: store.markAllSeenLocally,
    dismissNotification: async () => false,
    initializeToastTracking: doNothing,
    startPolling: doNothing,
    stopPolling: doNothing,
  };
}
