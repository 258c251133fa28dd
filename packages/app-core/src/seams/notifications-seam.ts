export interface NotificationRecord {
  id: string;
  /** A newer service may send kinds that this build does not know. */
  type: string;
  title: string;
  /** Escaped plain text, or rich HTML from an administrator's broadcast. */
  message: string;
  /** An http(s) address or a rooted path of the web application. */
  link?: string | null;
  seen: boolean;
  createdAt: string;
}

export interface NotificationPage {
  items: NotificationRecord[];
  total: number;
}

/** A refused read answers null and a refused write false; only a transport failure rejects. */
export interface NotificationsClient {
  list(page: { limit: number; offset: number }): Promise<NotificationPage | null>;
  /** Null only when there is no such notification; any other refusal rejects. */
  getById(id: string): Promise<NotificationRecord | null>;
  unseenCount(): Promise<number | null>;
  markSeen(ids: string[] | 'all'): Promise<boolean>;
  dismiss(id: string): Promise<boolean>;
}

export interface NotificationToast {
  title: string;
  description: string;
  onAction(): void;
}

export interface NotificationsSeam {
  client: NotificationsClient;
  toasts: { show(toast: NotificationToast): void };
}
