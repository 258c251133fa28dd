import { setTimeout as sleep } from 'node:timers/promises';
import { messageOf } from '@orvelle/agent-core/message-of.ts';
import type { LocalChatFrame, QuestionReply, StagedAppConfig } from '@orvelle/runner-protocol/local-api.ts';
import type { ChatRequest } from '../api/chat-request.ts';
import { type ChatKey, chatName } from '../chat-store.ts';
import { log } from '../log.ts';
import { createRun, keyOf, type Run } from './run.ts';
import { salvageTurn } from './salvage.ts';
import { type Machine, playTurn, SignedOutError } from './turn.ts';

/**
 * When the person presses Stop, the page closes the stream, cancels the run and may send the next turn at
 * once. The three arrive in any order, so each waits this long for the others.
 */
const CANCEL_WAIT_MS = 1_000;

interface Caller {
  closed: AbortSignal;
  /** Begins the answer. */
  open(): (frame: LocalChatFrame) => void;
}

export type Runs = ReturnType<typeof createRuns>;

export function createRuns(machine: Machine) {
  /** By their id. A run stays here until its CLI has gone and the turn is stored. */
  const runs = new Map<string, Run>();
  /** For each chat, the run that holds it. */
  const holders = new Map<string, { runId: string; released: Promise<unknown> }>();
  /** For each chat, the end of its last CLI. Two CLIs at once would damage the conversation. */
  const lastClis = new Map<string, Promise<void>>();

  async function play(run: Run, after: Promise<void> | undefined) {
    try {
      await after;
      run.cancelled.throwIfAborted();
      run.emit({ type: 'done', usage: await playTurn(machine, run) });
      // The window stores what it has read, but it may be closed before it has done so.
      if (run.isWhole() && run.answer().length > 0) store(run);
    } catch (error) {
      const isSignedOut = error instanceof SignedOutError;
      run.emit({ type: 'error', message: messageOf(error), ...(isSignedOut && { isSignedOut }) });
    }
  }

  /** Finishes and stores a turn that its window has left. The window itself stores a turn that it cancels. */
  async function watch(run: Run, closed: AbortSignal) {
    await Promise.race([run.ended, aborted(closed)]);
    if (!closed.aborted) return;
    await Promise.race([sleep(CANCEL_WAIT_MS), aborted(run.cancelled)]);
    run.questions.skipAll();
    if (run.cancelled.aborted) return;
    store(run);
    await run.ended;
    store(run);
  }

  function store(run: Run) {
    try {
      if (!run.isForgotten) salvageTurn(machine.chats, run);
    } catch (error) {
      log(`a turn could not be stored: ${messageOf(error)}`);
    }
  }

  return {
    count: () => runs.size,
    cancel: (runId: string) => runs.get(runId)?.cancel(),
    /** Stores what was said so far, since the window may be closing too. */
    stopAll() {
      for (const run of runs.values()) {
        run.stop();
        if (!run.isWhole() && !run.cancelled.aborted) store(run);
      }
    },
    reply: (runId: string, requestId: string, reply: QuestionReply) =>
      runs.get(runId)?.questions.reply(requestId, reply),
    forget(key: ChatKey) {
      for (const run of runs.values()) if (chatName(run.key) === chatName(key)) run.isForgotten = true;
    },

    /** Plays a turn to its last event, or answers the id of the run that holds its conversation. */
    async run(request: ChatRequest, config: StagedAppConfig, caller: Caller): Promise<string | undefined> {
      const chat = chatName(keyOf(request));
      if (holders.has(chat)) await Promise.race([holders.get(chat)?.released, sleep(CANCEL_WAIT_MS)]);
      if (holders.has(chat) || caller.closed.aborted) return holders.get(chat)?.runId;

      const run = createRun(request, config, caller.open());
      const cliGone = play(run, lastClis.get(chat));
      const released = watch(run, caller.closed).then(() => holders.delete(chat));
      runs.set(run.runId, run);
      holders.set(chat, { runId: run.runId, released });
      lastClis.set(chat, cliGone);
      void Promise.all([cliGone, released]).then(() => {
        runs.delete(run.runId);
        if (lastClis.get(chat) === cliGone) lastClis.delete(chat);
      });
      await run.ended;
      return undefined;
    },
  };
}

const aborted = (signal: AbortSignal) =>
  new Promise((resolve) => (signal.aborted ? resolve(null) : signal.addEventListener('abort', resolve)));
