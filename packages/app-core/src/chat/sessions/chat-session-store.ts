import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import type { ModelKey } from '@orvelle/runner-protocol/model-key.ts';
import type { ChatLane } from '../lanes/chat-lane.ts';

/** One row of the switcher and of the history rail. */
export interface SessionSummary {
  id: string;
  title: string;
  updatedAt: number;
  /** Set on the open conversation while it has turns but is not stored yet. */
  titlePending?: true;
  /** Whether it runs on a coding CLI, which keeps a record of its own that a delete here does not reach. */
  isOnCli?: boolean;
}

export const toSummary = ({ id, title, updatedAt }: StoredChatSession): SessionSummary => ({
  id,
  title,
  updatedAt,
});

export const newestFirst = (sessions: readonly StoredChatSession[]) =>
  sessions.toSorted((a, b) => b.updatedAt - a.updatedAt);

export interface NamingSeed {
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
  /** The answer has another id if another device has replaced the conversation, as a compaction does. */
  read(namespace: string, id: string): Promise<StoredChatSession | null>;
  /** Creates the conversation, or replaces all of it. */
  save(namespace: string, session: StoredChatSession): Promise<void>;
  /** An unknown id is no failure. `replacedBy` tells other devices where the conversation goes on. */
  delete(namespace: string, id: string, replacedBy?: string): Promise<void>;
  rename(namespace: string, id: string, title: string): Promise<void>;
  /** Resolves with the id under which the conversation is stored afterwards. */
  moveToLane?(namespace: string, session: StoredChatSession, from: ChatLane, to: ChatLane): Promise<string>;
  /** Whether the last list missed a source: a conversation that it lacks may then still exist. */
  listIncomplete?(): boolean;
  /** The lanes that the last list could not reach, and whose conversations it lacks. */
  unlistedLanes?(): readonly ChatLane[];

  // These three go to the store of `lane`, which ran the turn. The chosen model may be one of the other lane.
  /** Asks for a title while a conversation's first turn is running. */
  beginNaming?(namespace: string, seed: NamingSeed, lane: ChatLane): Promise<TitleOutcome> | undefined;
  /** Stores a snapshot of a turn that is still running. */
  persistProgress?(namespace: string, session: StoredChatSession, lane: ChatLane): Promise<void>;
  /**
   * Stores a settled turn. If this resolves with a title, the conversation is renamed to it. The title may
   * still be on its way, since a CLI takes up to a minute for it and later writes must not wait.
   */
  persistTurn?(
    namespace: string,
    session: StoredChatSession,
    lane: ChatLane,
  ): Promise<{ title?: TitleOutcome['title'] | Promise<TitleOutcome['title']> } | undefined>;
}

/** Which conversation is open, kept over a restart and told to the window's other surfaces. */
export interface ActiveSessionPointer {
  readActiveSessionId(namespace: string): string | null;
  writeActiveSessionId(namespace: string, id: string | null): void;
  notifyActiveSessionChanged(namespace: string, id: string): void;
  /** The handler also hears what its own surface announces. */
  onActiveSessionChanged(namespace: string, handler: (id: string) => void): () => void;
}
