/**
 * How often the runtime is sent the list of projects whose automations it may run. If the person loses a
 * project on another device, its automations may still run here until then.
 */
export const ALLOWLIST_PUSH_INTERVAL_MS = 900_000;

export type AllowlistArm = 'none' | 'signed-in' | 'signed-out';

/**
 * For whom the list is pushed. Without an answer at the start it is pushed for nobody, so that somebody who
 * is only offline keeps their automations.
 */
export function allowlistPushArm(session: {
  isPending: boolean;
  sessionResolved: boolean;
  signedIn: boolean;
}): AllowlistArm {
  if (session.isPending) return 'none';
  if (session.signedIn) return 'signed-in';
  return session.sessionResolved ? 'signed-out' : 'none';
}

/**
 * Each change of this key causes a push. It is null while the active workspace is read again, which follows
 * every call about workspaces, so leaving another workspace causes a push too.
 */
export const allowlistPushKey = (read: { activeOrgResolving: boolean; activeOrgId: string | null }) =>
  read.activeOrgResolving ? null : `org:${read.activeOrgId ?? ''}`;

interface SignedInTriggers {
  push(): void;
  pushToFreshDaemon(): void;
  visibility: EventTarget & Pick<Document, 'visibilityState'>;
  network: EventTarget;
  onRunnerReady(listener: () => void): () => void;
  intervalMs: number;
}

/** Pushes once now and at each trigger. Answers a function that ends this. */
export function installAllowlistPushTriggers(triggers: SignedInTriggers): () => void {
  const { push, visibility, network } = triggers;
  const pushWhenShown = () => {
    if (visibility.visibilityState === 'visible') push();
  };

  push();
  visibility.addEventListener('visibilitychange', pushWhenShown);
  network.addEventListener('online', push);
  const timer = setInterval(push, triggers.intervalMs);
  const stopHearingRuntime = triggers.onRunnerReady(triggers.pushToFreshDaemon);

  return () => {
    visibility.removeEventListener('visibilitychange', pushWhenShown);
    network.removeEventListener('online', push);
    clearInterval(timer);
    stopHearingRuntime();
  };
}

/**
 * Empties the list now and at intervals. That needs only the host, so the return of the network or the window
 * is no reason to try again.
 */
export function installSignedOutAllowlistTriggers(triggers: { retire(): void; intervalMs: number }) {
  triggers.retire();
  const timer = setInterval(triggers.retire, triggers.intervalMs);
  return () => clearInterval(timer);
}
