import { createStore } from 'zustand/vanilla';
import type { NotificationRecord } from '../seams/notifications-seam.ts';

export interface NotificationsState {
  /** The head of the viewer's list, newest first and without gaps: its length is the next page's offset. */
  notifications: NotificationRecord[];
  /** How long the whole list is. */
  total: number;
  unseenCount: number;
  isLoading: boolean;
  /** The last list read was refused or never answered. */
  hasFailed: boolean;
  /** What a fresh count is compared with to notice arrivals. Null until a count was read. */
  previousUnseenCount: number | null;
  isToastInitialized: boolean;
}

export type NotificationsStore = ReturnType<typeof createNotificationsStore>;

const INITIAL_STATE: NotificationsState = {
  notifications: [],
  total: 0,
  unseenCount: 0,
  isLoading: false,
  hasFailed: false,
  previousUnseenCount: null,
  isToastInitialized: false,
};

/** The items, then those of `rest` that are not among them. */
function joined(items: readonly NotificationRecord[], rest: readonly NotificationRecord[]) {
  const ids = new Set(items.map(({ id }) => id));
  return [...items, ...rest.filter(({ id }) => !ids.has(id))];
}

export function createNotificationsStore() {
  const { subscribe, getState, setState } = createStore(() => INITIAL_STATE);
  /** The ids that must not be toasted (again). Changing it notifies nobody. */
  const knownNotificationIds = new Set<string>();
  const rows = () => getState().notifications;
  let generation = 0;
  let lastListRead = 0;

  return {
    subscribe,
    getState,
    knownNotificationIds,
    setNotifications: (items: readonly NotificationRecord[]) => setState({ notifications: [...items] }),
    appendNotifications: (items: readonly NotificationRecord[]) =>
      setState({ notifications: joined(rows(), items) }),
    prependNotifications: (items: readonly NotificationRecord[]) =>
      setState({ notifications: joined(items, rows()) }),
    setTotal: (total: number) => setState({ total }),
    setUnseenCount: (count: number) => setState({ unseenCount: Math.max(0, count) }),
    setPreviousUnseenCount: (count: number) => setState({ previousUnseenCount: Math.max(0, count) }),
    setIsLoading: (isLoading: boolean) => setState({ isLoading }),
    setHasFailed: (hasFailed: boolean) => setState({ hasFailed }),
    setIsToastInitialized: (isToastInitialized: boolean) => setState({ isToastInitialized }),
    markAllSeenLocally: () =>
      setState({ notifications: rows().map((row) => (row.seen ? row : { ...row, seen: true })) }),

    removeNotification(id: string) {
      const notifications = rows().filter((row) => row.id !== id);
      const removed = rows().length - notifications.length;
      setState({ notifications, total: getState().total - removed });
    },

    /** Call before a request. The answer tells whether the store still belongs to the same account. */
    watchAccount() {
      const askedIn = generation;
      return () => askedIn === generation;
    },

    /** Call before a list read. The answer tells whether it is still the latest, of any surface. */
    claimListRead() {
      const claimed = ++lastListRead;
      return () => claimed === lastListRead;
    },

    reset() {
      generation++;
      lastListRead++;
      knownNotificationIds.clear();
      setState(INITIAL_STATE);
    },
  };
}

/** The window's one store, shared by the bell, the list and the detail screen. */
export const notificationsStore = createNotificationsStore();
