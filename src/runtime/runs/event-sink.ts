import { RUNTIME_ENV } from '@orvelle/agent-core/runtime-launch.ts';
import { ASK_USER_TOOL } from '@orvelle/ai/suspended-question.ts';
import type { RunEvent } from '@orvelle/runner-protocol/run-events.ts';
import type { Sink } from '../clis/adapter.ts';
import { QUESTION_TIMEOUT_MS, type Questions } from './questions.ts';
import { RUN_TOOLS_SERVER } from './run-tools.ts';
import { endEvent, startEvent, type ToolRow } from './tool-rows.ts';

/** A CLI that can't reach its model tries again and again, and says nothing about it. */
const SILENCE_MS = Number(process.env[RUNTIME_ENV.silenceMs]) || 300_000;
/**
 * Silence is counted in steps of this length, so that a computer that slept adds only one. On macOS and
 * Windows the clock of a timer runs on during sleep, and a single timer would end the CLI on waking. See
 * https://github.com/libuv/libuv/blob/v1.x/src/unix/darwin.c.
 */
const SILENCE_STEP_MS = SILENCE_MS / 10;
/** The longest that a call of the runtime's own tools takes, with time to spare. */
export const RUN_TOOL_TIMEOUT_MS = QUESTION_TIMEOUT_MS + 60_000;

/** Turns what a CLI says into events of the run, and ends the CLI when it says nothing for too long. */
export function createEventSink(emit: (event: RunEvent) => void, questions: Questions) {
  const rows = new Map<string, ToolRow>();
  const silence = new AbortController();
  let silentMs = 0;
  const timer = setInterval(() => {
    silentMs += SILENCE_STEP_MS;
    // While a tool runs, the CLI waits for the tool or for the person.
    if (silentMs > (rows.size > 0 ? RUN_TOOL_TIMEOUT_MS : SILENCE_MS))
      silence.abort(new Error('The CLI stopped answering. Its model may be out of reach.'));
  }, SILENCE_STEP_MS);

  function tell(event: RunEvent) {
    silentMs = 0;
    emit(event);
  }

  const sink: Omit<Sink, 'conversation'> = {
    text(type, text) {
      if (text) tell({ type, text });
    },
    retry: (withdrawn) => tell({ type: 'retry', withdrawn }),
    toolStarted(callId, name, input) {
      rows.set(callId, { name, input });
      tell(startEvent({ name, input }));
      if (name === `mcp__${RUN_TOOLS_SERVER}__${ASK_USER_TOOL}`) questions.noteRow();
    },
    toolEnded(callId, outcome) {
      const row = rows.get(callId);
      rows.delete(callId);
      if (row) tell(endEvent(row, outcome));
    },
  };

  return { sink, silence: silence.signal, close: () => clearInterval(timer) };
}
