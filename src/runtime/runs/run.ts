import { randomUUID } from 'node:crypto';
import type { ChatViewMessage, ChatViewPart } from '@orvelle/ai/chat-view-message.ts';
import { reduceRun } from '@orvelle/ai/run-reducer.ts';
import { emptyRun, settleOpenTools } from '@orvelle/ai/run-transcript.ts';
import type { LocalChatFrame, StagedAppConfig } from '@orvelle/runner-protocol/local-api.ts';
import type { RunEvent } from '@orvelle/runner-protocol/run-events.ts';
import type { ChatRequest } from '../api/chat-request.ts';
import type { ChatKey } from '../chat-store.ts';
import { createQuestions } from './questions.ts';

export type Run = ReturnType<typeof createRun>;

export const keyOf = ({ namespace, sessionId }: ChatRequest): ChatKey => ({ namespace, id: sessionId });

/** Whether a stored message is the window's own copy of the turn that is being sent. */
export const isSnapshotOf = (request: ChatRequest, { id }: ChatViewMessage) =>
  id === request.userMessageId || id === request.assistantMessageId;

/** One turn, from its first frame to its last. */
export function createRun(
  request: ChatRequest,
  config: StagedAppConfig,
  send: (frame: LocalChatFrame) => void,
) {
  const runId = randomUUID();
  const cancel = new AbortController();
  const last = Promise.withResolvers<void>();
  let state = emptyRun();
  let isOver = false;
  let isCutOff = false;

  function emit(event: RunEvent) {
    if (isOver) return;
    state = reduceRun(state, event, runId);
    send({ type: 'run.event', runId, event });
    if (event.type !== 'done' && event.type !== 'error') return;
    isOver = true;
    questions.skipAll();
    last.resolve();
  }
  const questions = createQuestions(emit);

  function cutOff(event: RunEvent) {
    isCutOff ||= !isOver;
    emit(event);
  }

  send({ type: 'run.started', runId });
  return {
    runId,
    request,
    config,
    key: keyOf(request),
    questions,
    emit,
    /** Whether the chat was deleted after the run began. */
    isForgotten: false,
    cancelled: cancel.signal,
    /** Resolves with the last event. When the run is cancelled, that is sent before the CLI has gone. */
    ended: last.promise,
    /** Whether its model said all that it had to say. */
    isWhole: () => isOver && !isCutOff,
    /** Whether it was ended by the person or with the runtime. */
    wasCutOff: () => isCutOff,
    parts: () => state.parts,
    /** The answer as it is stored. Why a run failed is the last that it says. */
    answer(): ChatViewPart[] {
      const parts = settleOpenTools(state.parts);
      return state.error && !isCutOff ? [...parts, { kind: 'text', text: state.error }] : parts;
    },
    tellConversation(conversationId: string) {
      if (!isOver) send({ type: 'run.conversation', runId, conversationId });
    },
    cancel() {
      cancel.abort();
      cutOff({ type: 'done' });
    },
    /** With an error: nobody asked for it, and a "done" would pass half an answer off as a whole one. */
    stop: () => cutOff({ type: 'error', message: 'The agent runtime was stopped.' }),
  };
}
