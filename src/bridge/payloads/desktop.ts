export type AnalyticsMessage =
  | {
      kind: 'capture';
      distinctId: string;
      event: string;
      properties: Record<string, string | number | boolean>;
      identified: boolean;
    }
  | { kind: 'identify'; distinctId: string; anonymousId: string };

/** Who the support agents see. */
export interface SupportIdentity {
  id: string;
  email?: string;
  name?: string;
  identifierHash?: string;
}

export type UpdateCheckResult =
  | { status: 'disabled' }
  | { status: 'not-available' }
  | { status: 'available'; version: string }
  | { status: 'error'; message: string };

/** "app" opens a window at login, "runtime" starts the background runtime alone. */
export type LoginItem = 'app' | 'runtime';

/**
 * With "needs-approval" the item is registered, but the person has yet to allow it
 * in the settings of macOS. It counts as on.
 */
export type LoginItemState = 'on' | 'off' | 'needs-approval' | 'unavailable';

/** What the browser shows after a sign-in, in the reader's language. */
export interface OAuthLoopbackCopy {
  title: string;
  description: string;
  /** Shown in place of title and description when the sign-in was denied or has failed. */
  failure?: string;
}

export interface OAuthLoopbackAddress {
  port: number;
  nonce: string;
}

/** What became of a file that the page has made. */
export interface FileDownload {
  path: string;
  isSaved: boolean;
}
