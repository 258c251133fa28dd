import { forgivingStorage, type KeyValueStorage } from '@orvelle/app-core/lib/page-storage.ts';
import type { AnalyticsProperties, AnalyticsSeam } from '@orvelle/app-core/seams/seam-types.ts';
import { productEventProperties } from '@orvelle/utils/url-scrub.ts';
import type { AnalyticsMessage } from '../../../bridge/payloads/desktop.ts';

export const ANONYMOUS_ID_KEY = 'analytics-anonymous-id';

export interface DesktopAnalyticsOptions {
  enabled: boolean;
  send(message: AnalyticsMessage): void;
  storage?: KeyValueStorage;
  /** A bearer is held, or may be. Its owner, who is not known yet, may have opted out. */
  mayHoldBearer?(): boolean;
}

export interface AnalyticsUser {
  id: string;
  optedOut: boolean;
}

export type DesktopAnalytics = ReturnType<typeof createDesktopAnalytics>;

/** Decides whether an event goes out, and under whose id. It sends nothing of its own accord. */
export function createDesktopAnalytics({ enabled, send, storage, mayHoldBearer }: DesktopAnalyticsOptions) {
  const device = deviceIdentity(forgivingStorage(() => storage));
  let user: AnalyticsUser | null = null;
  let pendingSignInMethod: string | null = null;

  function track(event: string, properties?: AnalyticsProperties) {
    if (!enabled || (user ? user.optedOut : mayHoldBearer?.())) return;
    send({
      kind: 'capture',
      distinctId: user?.id ?? device.anonymousId(),
      event,
      properties: productEventProperties('desktop', properties),
      identified: user !== null,
    });
  }

  /** A sign-in can complete before `setUser` has heard of it; the event then waits for its user. */
  function signedIn(method: string) {
    pendingSignInMethod = user ? null : method;
    if (user) track('login', { method });
  }

  function setUser(next: AnalyticsUser | null) {
    const previous = user;
    user = next;
    if (!enabled) return;
    if (!next) {
      // Whoever uses this machine next is counted apart.
      if (previous) device.forget();
      return;
    }
    const isIdentified = previous?.id === next.id && !previous.optedOut;
    if (!next.optedOut && !isIdentified) {
      send({ kind: 'identify', distinctId: next.id, anonymousId: device.anonymousId() });
    }
    if (pendingSignInMethod !== null) signedIn(pendingSignInMethod);
  }

  const pageview = (path: string) => track('$pageview', { $pathname: path, $current_url: path });

  // The account's opt-out is the user's control, so there is no banner.
  const seam: AnalyticsSeam = { track, needsConsentBanner: () => false };

  return { seam, track, pageview, setUser, signedIn };
}

const readStored = (storage: KeyValueStorage) => storage.getItem(ANONYMOUS_ID_KEY);

const writeStored = (storage: KeyValueStorage, id: string | null) =>
  id === null ? storage.removeItem(ANONYMOUS_ID_KEY) : storage.setItem(ANONYMOUS_ID_KEY, id);

/** Held in memory too, so that the id lasts as long as the page where storage fails. */
function deviceIdentity(storage: KeyValueStorage) {
  let id: string | null = null;
  return {
    anonymousId(): string {
      if (id === null) {
        id = readStored(storage) || crypto.randomUUID();
        writeStored(storage, id);
      }
      return id;
    },
    forget() {
      id = null;
      writeStored(storage, null);
    },
  };
}
