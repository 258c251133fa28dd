import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import type { FilePart } from '@orvelle/ai/streamed-message.ts';
import type { ModelKey } from '@orvelle/runner-protocol/model-key.ts';
import type { ContextUsage } from '../context-usage.ts';
import type { RunStatus } from '../run-status.ts';

export interface QuestionSkip {
  runId: string;
  toolCallId?: string;
}

export interface QuestionAnswer extends QuestionSkip {
  /** A list when several options may be picked. */
  answer: string | string[];
}

export interface ApprovalResponse {
  runId: string;
  toolCallId: string;
  approvalId?: string;
  approved: boolean;
  /** Identifies the preview that the person saw. It is sent only with an approval. */
  digest?: string;
}

/**
 * "stale": the call has changed since it was drawn. "gone": the service no longer holds it. "refused": it
 * waits on. "failed": nobody heard the answer, so an approved call may have run.
 */
export type ApprovalOutcome = 'accepted' | 'stale' | 'gone' | 'refused' | 'failed';

export function approvalOutcome({ ok, status }: { ok: boolean; status: number }): ApprovalOutcome {
  if (ok) return 'accepted';
  if (status === 409) return 'stale';
  if (status === 404 || status === 410) return 'gone';
  return status < 500 ? 'refused' : 'failed';
}

/** A person's turn, as it was handed to the lane. */
export interface SentTurn {
  id: string;
  text: string;
  files: readonly FilePart[];
}

export type CompactionOutcome = 'skipped' | 'compacted' | 'failed';

/** A lane as it is at one moment. */
export interface ChatBackend {
  /** Oldest first. A new list with every change, and only then. */
  messages: readonly ChatViewMessage[];
  status: RunStatus;
  /** When the last run started, in milliseconds since the epoch. */
  runStartedAt?: number;
  /** The failure behind the status "error". */
  lastError: Error | null;
  contextUsage: ContextUsage | null;
  /** Sends a turn. A refusal shows only as the status "error". The service takes each `messageId` once. */
  send(text: string, files?: readonly FilePart[], messageId?: string): void;
  stop(): void;
  /** Stops, and empties the transcript. */
  clear(): void;
  /** Stops, and shows these turns. `compactedCount` of them count as already compacted. */
  restore(
    messages: readonly ChatViewMessage[],
    options?: { compactedCount?: number; isAnswering?: boolean },
  ): void;
  /** For a change of workspace: empties the transcript and lets go of a running turn. */
  reset?(): void;
  /** The turns that were sent and may not have arrived. Leaving their conversation would lose them. */
  unconfirmedTurns?(): readonly SentTurn[];
  /**
   * The turns that have just turned out never to have reached the service. They have left `messages`, and go back into
   * the composer of their conversation, `thread`.
   */
  returned?: { thread: string; turns: readonly SentTurn[] };
  /**
   * Shows what another device has added to the conversation. It is called before the stored copy is deleted, and
   * rejects when that can't be read.
   */
  takeTurnsFromElsewhere?(): Promise<void>;
  compact(): Promise<CompactionOutcome>;
  answerQuestion?(answer: QuestionAnswer): void;
  skipQuestion?(skip: QuestionSkip): void;

  // The cloud lane alone:
  answerApproval?(response: ApprovalResponse): Promise<ApprovalOutcome>;
  canCompact?: boolean;
  /**
   * What has to come before the next turn can go out: the rest of an answer that the service is still writing,
   * though no stream brings it any more, or the summary of a compaction.
   */
  waitsFor?: 'answer' | 'summary' | null;
  /** Called when the connection may have broken without a word, as it does while the computer sleeps. */
  checkRun?(): void;
  /** The model to which the service fell back. */
  fallbackModel?: ModelKey | null;
  /** The model's context window, if the instructions and the tools alone nearly fill it. */
  tooSmallWindow?: number | null;

  /**
   * The local lane alone: stops the run that holds the conversation, and sends the refused turn again. `text`
   * replaces the turn's words, if they were corrected in the queue.
   */
  resolveConflict?(text?: string): void;
}

/** What the controller has chosen, and so where a lane's next request goes. */
export interface ChatRoute {
  /** Empty while no workspace can be read. */
  namespace: string;
  projectId?: string;
  sessionId: string;
  /** The chosen model, which may belong to the other lane. */
  modelKey: ModelKey | null;
  reasoningEffort: string | undefined;
  contextWindow: number | undefined;
  /** Whether the service may search the web. Undefined leaves it to the service. */
  webSearch?: boolean;
}

/**
 * A lane lives outside React, so that the controller never pairs one conversation's id with another's turns.
 * `getState` must be true as soon as an operation returns: busy after `send`, and after `clear`, `restore`
 * and `reset` at rest with the new transcript. Listeners hear at once of every change of the status; of
 * streamed text they may hear less often.
 */
export interface ChatBackendStore {
  /** The same object until something changes. */
  getState(): ChatBackend;
  subscribe(listener: () => void): () => void;
  /** Called on every lane when the route changes, and so before any `send` that depends on it. */
  setRoute(route: ChatRoute): void;
}
