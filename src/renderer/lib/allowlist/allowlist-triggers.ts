/** The longest that a project lost on another device keeps its automations running on this one. */
export const ALLOWLIST_PUSH_INTERVAL_MS = 900_000;

export type AllowlistArm = 'none' | 'signed-in' | 'signed-out';

/** A start without an answer is "none": somebody who is only offline keeps their automations. */
export function allowlistPushArm(session: {
  isPending: boolean;
  sessionResolved: boolean;
  signedIn: boolean;
}): AllowlistArm {
  if (session.isPending) return 'none';
  if (session.signedIn) return 'signed-in';
  return session.sessionResolved ? 'signed-out' : 'none';
}

/** Null during each re-read, which follows every call about workspaces: leaving another one causes a push too. */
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

/** Pushes once now, and answers the function that detaches the rest. */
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

/** A retire only talks to the host, so neither the network nor the window can change its outcome. */
export function installSignedOutAllowlistTriggers(triggers: { retire(): void; intervalMs: number }) {
  triggers.retire();
  const timer = setInterval(triggers.retire, triggers.intervalMs);
  return () => clearInterval(timer);
}
