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

/** Tells an answer that was asked for in the present round from one that comes too late. */
function createRounds() {
  let round = 0;
  return {
    outdate: () => void round++,
    watch() {
      const askedIn = round;
      return () => askedIn === round;
    },
  };
}

export function createNotificationsStore() {
  const { subscribe, getState, setState } = createStore(() => INITIAL_STATE);
  /** The ids that must not be toasted (again). Changing it notifies nobody. */
  const knownNotificationIds = new Set<string>();
  const rows = () => getState().notifications;
  const accounts = createRounds();
  const listReads = createRounds();
  const countReads = createRounds();

  return {
    subscribe,
    getState,
    knownNotificationIds,
    setNotifications: (items: readonly NotificationRecord[]) => setState({ notifications: [...items] }),
    appendNotifications: (items: readonly NotificationRecord[]) =>
      setState({ notifications: joined(rows(), items) }),
    setTotal: (total: number) => setState({ total }),
    setUnseenCount: (count: number) => setState({ unseenCount: Math.max(0, count) }),
    setPreviousUnseenCount: (count: number) => setState({ previousUnseenCount: Math.max(0, count) }),
    setIsLoading: (isLoading: boolean) => setState({ isLoading }),
    setHasFailed: (hasFailed: boolean) => setState({ hasFailed }),
    setIsToastInitialized: (isToastInitialized: boolean) => setState({ isToastInitialized }),
    markAllSeenLocally: () =>
      setState({ notifications: rows().map((row) => (row.seen ? row : { ...row, seen: true })) }),

    /** Takes in the newest rows. Where they don't reach the held ones, those go: the head must have no gap. */
    prependNotifications(items: readonly NotificationRecord[]) {
      const notifications = joined(items, rows());
      const hasOverlap = notifications.length < items.length + rows().length;
      setState({ notifications: hasOverlap ? notifications : [...items] });
    },

    removeNotification(id: string) {
      const notifications = rows().filter((row) => row.id !== id);
      const removed = rows().length - notifications.length;
      setState({ notifications, total: getState().total - removed });
    },

    // Each is called before a request, and answers a test of whether that request's answer still counts.
    watchAccount: accounts.watch,
    /** Only the latest list read counts, whichever surface began it. */
    claimListRead() {
      listReads.outdate();
      return listReads.watch();
    },
    watchCount: countReads.watch,
    outdateCountReads: countReads.outdate,

    reset() {
      accounts.outdate();
      listReads.outdate();
      countReads.outdate();
      knownNotificationIds.clear();
      setState(INITIAL_STATE);
    },
  };
}

/** The window's one store, shared by the bell, the list and the detail screen. */
export const notificationsStore = createNotificationsStore();
