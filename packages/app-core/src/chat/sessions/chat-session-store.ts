import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import type { ModelKey } from '@orvelle/runner-protocol/model-key.ts';
import type { ChatLane } from '../lanes/chat-lane.ts';

/** One row of the switcher and of the history rail. */
export interface SessionSummary {
  id: string;
  title: string;
  updatedAt: number;
  /** On the open conversation, while it has turns and is not stored yet. */
  titlePending?: true;
}

export const toSummary = ({ id, title, updatedAt }: StoredChatSession): SessionSummary => ({
  id,
  title,
  updatedAt,
});

export const newestFirst = (sessions: readonly StoredChatSession[]) =>
  sessions.toSorted((a, b) => b.updatedAt - a.updatedAt);

interface NamingSeed {
  id: string;
  modelKey: ModelKey | null;
  userText: string;
}

export interface TitleOutcome {
  title?: string | null;
}

/** Where conversations live. Every call may reject. */
export interface ChatSessionStore {
  /** Newest first. */
  list(namespace: string): Promise<readonly StoredChatSession[]>;
  read(namespace: string, id: string): Promise<StoredChatSession | null>;
  /** Creates it, or replaces it whole. */
  save(namespace: string, session: StoredChatSession): Promise<void>;
  /** An unknown id is no failure. */
  delete(namespace: string, id: string): Promise<void>;
  rename(namespace: string, id: string, title: string): Promise<void>;
  /** Answers the id under which it is stored afterwards. */
  moveToLane?(namespace: string, session: StoredChatSession, from: ChatLane, to: ChatLane): Promise<string>;
  /** Whether the last list missed a source: a conversation that it lacks may then still exist. */
  listIncomplete?(): boolean;
  /** The lanes whose conversations the last list lacks for that. */
  unlistedLanes?(): readonly ChatLane[];

  // These three go by `lane`, the one that ran the turn, never by the session's key.
  /** Beside a conversation's first turn. */
  beginNaming?(namespace: string, seed: NamingSeed, lane: ChatLane): Promise<TitleOutcome> | undefined;
  /** A snapshot of a turn that is still running. */
  persistProgress?(namespace: string, session: StoredChatSession, lane: ChatLane): Promise<void>;
  /** A settled turn. The conversation is renamed to a title that this answers. */
  persistTurn?(
    namespace: string,
    session: StoredChatSession,
    lane: ChatLane,
  ): Promise<TitleOutcome | undefined>;
}

/** Which conversation is open, kept over a restart and told to the window's other surfaces. */
export interface ActiveSessionPointer {
  readActiveSessionId(namespace: string): string | null;
  writeActiveSessionId(namespace: string, id: string | null): void;
  notifyActiveSessionChanged(namespace: string, id: string): void;
  /** It also hears its own surface. */
  onActiveSessionChanged(namespace: string, handler: (id: string) => void): () => void;
}
