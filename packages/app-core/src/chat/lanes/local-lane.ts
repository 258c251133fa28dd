// A conversation on a coding CLI. The runtime keeps it under its id: a request carries only the new turn.

import type { ChatViewMessage, ChatViewPart } from '@orvelle/ai/chat-view-message.ts';
import { reduceRun } from '@orvelle/ai/run-reducer.ts';
import { emptyRun, type RunState, runToMessage, settleOpenTools } from '@orvelle/ai/run-transcript.ts';
import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import type { LocalChatFrame, LocalChatRequest, QuestionReply } from '@orvelle/runner-protocol/local-api.ts';
import { asRunEvent } from '@orvelle/runner-protocol/run-events.ts';
import { SentenceError, toError } from '@orvelle/utils/helpers/error-message.ts';
import {
  estimateTranscriptUsage,
  rememberSessionUsage,
  reportedContextUsage,
  type SessionUsage,
} from '../context-usage.ts';
import { CliSignedOutError, conflictingRunId } from '../errors/local-drive-errors.ts';
import type { ChatBackend, ChatBackendStore, ChatRoute } from './chat-backend.ts';
import { createLaneChanges } from './lane-changes.ts';
import {
  type CardReply,
  closeRestoredCards,
  createOpenQuestions,
  withCardsMarked,
} from './local-questions.ts';
import { type LocalPrompt, localChatRequest, partsWithAttachments } from './local-request.ts';
import { mergeStoredTranscript } from './merge-stored-transcript.ts';

export interface LocalLaneHost {
  client: {
    chat(request: LocalChatRequest, signal: AbortSignal): AsyncIterable<LocalChatFrame>;
    cancel(runId: string): Promise<void>;
    answerQuestion(runId: string, requestId: string, reply: QuestionReply): Promise<void>;
    readChat(namespace: string, id: string): Promise<StoredChatSession | null>;
  };
  /** Brings back a runtime that has died or was stopped. Never rejects. */
  ensureRuntime(): Promise<unknown>;
  /** The server of the product's tools. Never rejects: without one the turn runs all the same. */
  appTools(fresh: boolean): Promise<{ name: string; url: string } | null>;
  /** Told when a CLI's account has refused it, so that every list of CLIs says so. */
  onSignedOut(): void;
}

/**
 * The pauses between two reads of a turn that the runtime may be finishing by itself. They double from the
 * first to the last.
 */
const FIRST_REREAD_MS = 1000;
const LAST_REREAD_MS = 30_000;

interface Turn {
  prompt: LocalPrompt;
  request: LocalChatRequest;
  call: AbortController;
  runId: string;
  run: RunState;
  openQuestions: ReturnType<typeof createOpenQuestions>;
}

type LaneState = Pick<ChatBackend, 'messages' | 'status' | 'runStartedAt' | 'lastError'> & {
  usage: SessionUsage;
};

/**
 * What the last run reported, else an estimate. A run that goes on, was stopped or has failed has reported
 * nothing, and next to what its CLI has read beside the transcript, an estimate would be far too low.
 */
function resolveContextUsage(
  remembered: SessionUsage[string] | undefined,
  { status, messages }: Pick<LaneState, 'status' | 'messages'>,
  contextWindow?: number,
) {
  const last = messages.at(-1);
  const isAnswered = status === 'idle' && last?.role === 'assistant' && !last.unfinished;
  return remembered ?? (isAnswered ? estimateTranscriptUsage(messages, contextWindow) : null);
}

export function createLocalLane({ client, ...host }: LocalLaneHost): ChatBackendStore {
  const changes = createLaneChanges();
  let state: LaneState = { messages: [], status: 'idle', lastError: null, usage: {} };
  let snapshot: ChatBackend | null = null;
  let route: ChatRoute | null = null;
  /** The turn that is running. What still arrives for an earlier one changes nothing on screen. */
  let current: Turn | null = null;
  let refusedTurn: { turn: Turn; holdingRunId: string } | null = null;
  let conversationStarted = false;
  let lastSentAt = 0;
  let reread: ReturnType<typeof setTimeout> | undefined;

  function set(values: Partial<LaneState>, isMoreOfAnswer = false) {
    state = { ...state, ...values };
    snapshot = null;
    changes.tell(isMoreOfAnswer);
  }

  const cancel = (runId: string) => client.cancel(runId).catch(() => {});

  function withAnswerOf({ run, request }: Turn): readonly ChatViewMessage[] {
    const { messages } = state;
    const id = request.assistantMessageId;
    const answer = runToMessage(run, id);
    const last = messages.at(-1);
    // A model that is asked again may have taken back all that it had said.
    if (!answer) return last?.id === id ? messages.slice(0, -1) : messages;
    if (last?.parts === answer.parts && last.retrying === answer.retrying) return messages;
    return last?.id === id ? messages.with(-1, answer) : [...messages, answer];
  }

  /** Ends the current turn. Returns the transcript, in which none of its tools runs and no card is open. */
  function endTurn({ isWhole = false } = {}): readonly ChatViewMessage[] {
    const turn = current;
    if (!turn) return state.messages;
    current = null;
    const parts = withCardsMarked(settleOpenTools(turn.run.parts), 'skipped');
    const messages = withAnswerOf({ ...turn, run: { parts } });
    const answer = messages.at(-1);
    if (isWhole || answer?.id !== turn.request.assistantMessageId) return messages;
    return messages.with(-1, { ...answer, unfinished: true });
  }

  /**
   * Stops the current run by its id. To the runtime, a closed stream only means "go on without the page". So
   * while the id is not known, the stream stays open, and `follow` cancels the run once it has the id.
   */
  function stopRun() {
    if (current?.runId) {
      current.call.abort();
      void cancel(current.runId);
    }
    return endTurn();
  }

  function showPrompt({ request }: Turn, parts: ChatViewPart[]) {
    set({ messages: [...state.messages, { id: request.userMessageId, role: 'user', parts }] });
  }

  /** Sends the turn and shows its answer. Resolves with whether the run came to its end. */
  async function follow(turn: Turn, holdingRunId?: string): Promise<boolean> {
    const fresh = !conversationStarted;
    conversationStarted = true;
    if (turn.prompt.files.length > 0) {
      const parts = await partsWithAttachments(turn.prompt);
      if (turn !== current) return false;
      showPrompt(turn, parts);
    }
    const [tools] = await Promise.all([
      host.appTools(fresh),
      host.ensureRuntime(),
      holdingRunId && cancel(holdingRunId),
    ]);
    if (turn !== current) return false;

    const mcpServers = tools && { [tools.name]: { type: 'http', url: tools.url } as const };
    const request = { ...turn.request, ...(mcpServers && { mcpServers }) };
    for await (const frame of client.chat(request, turn.call.signal)) {
      if (turn !== current) {
        if (frame.runId && !turn.call.signal.aborted) void cancel(frame.runId);
        return false;
      }
      turn.runId = frame.runId || turn.runId;
      const event = asRunEvent(frame);
      if (!event) continue;
      turn.run = reduceRun(turn.run, event, frame.runId);
      if (event.type === 'done') return true;
      if (event.type === 'error') {
        if (event.isSignedOut) host.onSignedOut();
        throw new (event.isSignedOut ? CliSignedOutError : SentenceError)(event.message);
      }
      if (event.type === 'question-request')
        turn.openQuestions.open(frame.runId, event.requestId, event.questions);
      if (turn.run.parts.length === 0 && event.type !== 'retry') continue;
      const isMoreText = state.status === 'streaming' && 'text' in event;
      set({ status: 'streaming', messages: withAnswerOf(turn) }, isMoreText);
    }
    return false;
  }

  function finish(turn: Turn, isWhole: boolean) {
    if (turn !== current) return;
    const { sessionId, contextWindow } = turn.prompt.route;
    const reported = reportedContextUsage(turn.run.usage, contextWindow);
    const usage = reported ? rememberSessionUsage(state.usage, sessionId, reported) : state.usage;
    set({ messages: endTurn({ isWhole }), status: 'idle', usage });
    rereadAfter(FIRST_REREAD_MS);
  }

  function fail(turn: Turn, error: unknown) {
    if (turn !== current) return;
    const holdingRunId = conflictingRunId(error);
    refusedTurn = holdingRunId ? { turn, holdingRunId } : null;
    set({ messages: endTurn(), status: 'error', lastError: toError(error) });
    rereadAfter(FIRST_REREAD_MS);
  }

  /**
   * Starts a turn. The lane is busy before this returns. A turn that was refused comes again under its
   * `messageId`: the runtime has stored it already, and under another id it would stand there twice.
   */
  function begin(prompt: LocalPrompt, messageId?: string, holdingRunId?: string) {
    // The ids of a turn's messages are made of this time, so no two turns may share it.
    lastSentAt = Math.max(Date.now(), lastSentAt + 1);
    const fresh = localChatRequest(prompt, lastSentAt);
    if (!fresh) return;
    const request = { ...fresh, ...(messageId && { userMessageId: messageId }) };
    const messages = stopRun().filter(({ id }) => id !== request.userMessageId);
    const openQuestions = createOpenQuestions((...reply) => {
      // If the reply did not arrive, the CLI goes on waiting. So the status stays, and Stop is still offered.
      client
        .answerQuestion(...reply)
        .catch((error) => turn === current && set({ lastError: toError(error) }));
    });
    const turn: Turn = {
      prompt,
      request,
      openQuestions,
      call: new AbortController(),
      runId: '',
      run: emptyRun(),
    };
    current = turn;
    refusedTurn = null;
    state = { ...state, messages, status: 'submitted', runStartedAt: Date.now(), lastError: null };
    if (prompt.files.length === 0) showPrompt(turn, [{ kind: 'text', text: prompt.text }]);
    else set({});
    follow(turn, holdingRunId).then(
      (isWhole) => finish(turn, isWhole),
      (error) => fail(turn, error),
    );
  }

  function settleQuestion(address: string | undefined, reply: CardReply) {
    if (!current?.openQuestions.settle(address, reply)) return;
    const parts = withCardsMarked(current.run.parts, reply === undefined ? 'skipped' : 'answered', address);
    current.run = { ...current.run, parts };
    set({ messages: withAnswerOf(current) });
  }

  function replaceTranscript(messages: readonly ChatViewMessage[], usage = state.usage) {
    stopRun();
    // A conversation that is being cleared is still stored, so a late read would bring its turns back.
    clearTimeout(reread);
    conversationStarted = false;
    refusedTurn = null;
    set({ messages, usage, status: 'idle', lastError: null });
  }

  /** Reads what is stored while it may still grow: the runtime finishes a turn whose page was reloaded. */
  function rereadAfter(waitMs: number) {
    clearTimeout(reread);
    const mayGrow = state.messages.some(
      ({ role, interrupted }, at) =>
        interrupted || (role === 'user' && state.messages[at + 1]?.role !== 'assistant'),
    );
    if (!mayGrow) return;
    reread = setTimeout(async () => {
      const { messages } = state;
      const stored = route && (await client.readChat(route.namespace, route.sessionId).catch(() => null));
      if (stored && state.messages === messages)
        set({ messages: mergeStoredTranscript(closeRestoredCards(stored.messages), messages) });
      rereadAfter(Math.min(2 * waitMs, LAST_REREAD_MS));
    }, waitMs);
  }

  const clear = () =>
    replaceTranscript([], rememberSessionUsage(state.usage, route?.sessionId ?? null, null));

  /** The current turn, as long as its pictures are being made small. Until then the transcript lacks it. */
  function unconfirmedTurns() {
    const id = current?.request.userMessageId;
    if (!current || !id || state.messages.some((message) => message.id === id)) return [];
    const { text, files } = current.prompt;
    return [{ id, text, files }];
  }

  const operations = {
    unconfirmedTurns,
    send: (text, files = [], messageId) => void (route && begin({ text, files, route }, messageId)),
    stop: () => set({ messages: stopRun(), status: 'idle' }),
    clear,
    restore(messages) {
      replaceTranscript(closeRestoredCards(messages));
      rereadAfter(FIRST_REREAD_MS);
    },
    /** The run goes on, and the runtime stores its turn. */
    reset() {
      current?.call.abort();
      current = null;
      clear();
    },
    compact: async () => 'skipped',
    resolveConflict(text) {
      if (!refusedTurn) return;
      const { turn, holdingRunId } = refusedTurn;
      begin({ ...turn.prompt, ...(text && { text }) }, turn.request.userMessageId, holdingRunId);
    },
    answerQuestion: ({ toolCallId, answer }) => settleQuestion(toolCallId, answer),
    skipQuestion: ({ toolCallId }) => settleQuestion(toolCallId, undefined),
  } satisfies Partial<ChatBackend>;

  function takeSnapshot(): ChatBackend {
    const { usage, ...shown } = state;
    const contextUsage = resolveContextUsage(usage[route?.sessionId ?? ''], shown, route?.contextWindow);
    return { ...operations, ...shown, contextUsage };
  }

  return {
    subscribe: changes.subscribe,
    getState() {
      snapshot ??= takeSnapshot();
      return snapshot;
    },
    setRoute(next) {
      route = next;
      set({});
    },
  };
}
