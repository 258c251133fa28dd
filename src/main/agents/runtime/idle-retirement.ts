import { messageOf } from '@orvelle/agent-core/message-of.ts';
import type { AttachRuntimeDeps, Seams } from './runtime-deps.ts';

const DEFAULT_IDLE_CHECK_MS = 30_000;
const DEFAULT_IDLE_GRACE_MS = 300_000;

const isIdle = (counts: { clients: number; sessions: number; inFlight: number }) =>
  counts.clients === 0 && counts.sessions === 0 && counts.inFlight === 0;

/** Counts a runtime's clients, and has a background runtime retired when nobody has used it for long. */
export function watchIdleness(deps: AttachRuntimeDeps, { write }: Seams, kill: () => Promise<void>) {
  const { idleCheckMs = DEFAULT_IDLE_CHECK_MS, idleGraceMs = DEFAULT_IDLE_GRACE_MS } = deps;
  let clients = 0;
  let idleSince: number | null = null;
  let isStopped = false;
  const isArmed = deps.background && deps.retirement !== 'never';
  const timer = isArmed ? setInterval(tick, idleCheckMs).unref() : undefined;

  async function tick() {
    const load = await readLoad();
    if (isStopped) return;
    if (!load || !isIdle({ clients, ...load })) idleSince = null;
    else if (idleSince === null) idleSince = deps.host.now();
    else if (deps.host.now() - idleSince >= idleGraceMs) {
      const done = retire();
      deps.onRetiring?.(done);
    }
  }

  /** A load that can't be read counts as busy. */
  async function readLoad() {
    try {
      return (await deps.load?.()) ?? { sessions: 0, inFlight: 0 };
    } catch (error) {
      write(`runtime: could not read the runtime's load: ${messageOf(error)}\n`);
      return null;
    }
  }

  async function retire() {
    write('runtime: retiring the background runtime after a full idle grace period\n');
    await kill().catch((error) => write(`runtime: the retirement left files behind: ${messageOf(error)}\n`));
    try {
      deps.onRetired?.();
    } catch (error) {
      write(`runtime: the retirement listener threw: ${messageOf(error)}\n`);
    }
  }

  return {
    attach() {
      let isReleased = false;
      clients++;
      idleSince = null;
      return () => {
        if (!isReleased) clients--;
        isReleased = true;
      };
    },
    stop() {
      isStopped = true;
      clearInterval(timer);
    },
  };
}
