import { randomUUID } from 'node:crypto';
import type { TerminalSessionRow } from '../../../bridge/payloads/agents.ts';

const SCROLLBACK_CAP = 400_000;
/** Above the cap, so that not every piece of output costs a cut. */
const SCROLLBACK_TRIM_TRIGGER = 500_000;
/** Ended tabs pile up, and only have to show how they ended. */
const SCROLLBACK_EXITED_CAP = 64_000;
const SCROLLBACK_ESCAPE_LOOKAHEAD = 64;

export const newSessionId = (): string => randomUUID();

type TerminalTabMeta = Pick<TerminalSessionRow, 'cli' | 'workspaceKey' | 'title'>;

interface TerminalEntry<Session> {
  /** Null once it has ended: its pid may be another process's by then. */
  session: Session | null;
  meta: TerminalTabMeta;
  exitCode: number | null;
  scrollback: string;
}

/** The one record of terminals, from which a reloaded page rebuilds its tabs. An unknown id does nothing. */
export class TerminalRegistry<Session> {
  readonly #picks = new Map<string, string>();
  readonly #entries = new Map<string, TerminalEntry<Session>>();

  /** Answers the handle by which the page may name this folder. */
  recordPick(path: string): string {
    const id = newSessionId();
    this.#picks.set(id, path);
    return id;
  }

  pickedPath(id: string): string {
    const path = this.#picks.get(id);
    if (path === undefined) throw new Error('that folder is not one the app showed you');
    return path;
  }

  insert(id: string, session: Session, meta: TerminalTabMeta) {
    this.#entries.set(id, { session, meta, exitCode: null, scrollback: '' });
  }

  /** Only a live one. */
  get(id: string): Session | undefined {
    return this.#entries.get(id)?.session ?? undefined;
  }

  /** Answers the session if it still runs, for the caller to end. */
  remove(id: string): Session | undefined {
    const session = this.get(id);
    this.#entries.delete(id);
    return session;
  }

  markExited(id: string, exitCode: number) {
    const entry = this.#entries.get(id);
    if (!entry) return;
    // A copy, since a slice keeps the whole text alive.
    const scrollback = structuredClone(trimScrollback(entry.scrollback, SCROLLBACK_EXITED_CAP));
    this.#entries.set(id, { ...entry, session: null, exitCode, scrollback });
  }

  renameSession(id: string, title: string) {
    const entry = this.#entries.get(id);
    if (entry) entry.meta = { ...entry.meta, title };
  }

  appendOutput(id: string, text: string) {
    const entry = this.#entries.get(id);
    if (!entry) return;
    const whole = entry.scrollback + text;
    entry.scrollback = whole.length > SCROLLBACK_TRIM_TRIGGER ? trimScrollback(whole, SCROLLBACK_CAP) : whole;
  }

  snapshot(id: string): string {
    return this.#entries.get(id)?.scrollback ?? '';
  }

  list(): TerminalSessionRow[] {
    return [...this.#entries].map(([sessionId, { meta, session, exitCode }]) => ({
      sessionId,
      ...meta,
      live: session !== null,
      exitCode,
    }));
  }

  liveCount(): number {
    return this.list().filter((row) => row.live).length;
  }

  /** Empties the list and answers the sessions that still run. The picks stay. */
  drain(): Session[] {
    return [...this.#entries.keys()].flatMap((id) => this.remove(id) ?? []);
  }
}

/** Half an escape sequence would be replayed as text, so the cut moves on to one that begins close by. */
function trimScrollback(text: string, cap: number) {
  if (text.length <= cap) return text;
  const cut = text.slice(-cap);
  return cut.slice(Math.max(0, cut.slice(0, SCROLLBACK_ESCAPE_LOOKAHEAD).indexOf('\x1b')));
}
