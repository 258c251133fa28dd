// Turns the events of a coding CLI's run into the parts of its answer, in the order in which they arrive.
import type { RunEvent, RunQuestion } from '@orvelle/runner-protocol/run-events.ts';
import type { ChatViewPart, QuestionView, ToolCallView } from './chat-view-message.ts';
import {
  appendChatText,
  questionPartAddress,
  type RunState,
  runToolStatus,
  settleOpenTools,
  withdrawChatText,
} from './run-transcript.ts';
import { isFilledText } from './streamed-message.ts';

/**
 * Adds a tool's row. When the tool has ended, the row takes the place of the newest open one of that name,
 * since events carry no id of the call.
 */
function withToolRow(parts: ChatViewPart[], row: ToolCallView): ChatViewPart[] {
  const open = parts.findLastIndex(
    (part) => part.kind === 'tool' && part.name === row.name && part.status === 'running',
  );
  return row.status === 'running' || open < 0 ? [...parts, row] : parts.with(open, row);
}

const questionCard = (asked: RunQuestion, runId: string, toolCallId: string): QuestionView => ({
  kind: 'question',
  runId,
  toolCallId,
  question: asked.question,
  ...(Array.isArray(asked.options) &&
    asked.options.length > 0 && { options: asked.options.map((option) => ({ ...option })) }),
  ...(asked.multiSelect === true && { multiple: true }),
});

/** Adds one event to a run. `runId` is the id on the frame in which the event came. */
export function reduceRun(state: RunState, event: RunEvent, runId = ''): RunState {
  const { isRetrying: _, ...rest } = state;
  const { parts } = state;
  switch (event.type) {
    case 'delta':
      return { ...rest, parts: appendChatText(parts, 'text', event.text) };
    case 'reasoning':
      return { ...rest, parts: appendChatText(parts, 'reasoning', event.text) };
    case 'retry': {
      const { delta, reasoning } = event.withdrawn;
      const kept = withdrawChatText(withdrawChatText(parts, 'text', delta), 'reasoning', reasoning);
      return { ...state, parts: kept, isRetrying: true };
    }
    case 'tool': {
      const { name, status, detail } = event;
      const row = { name, status: runToolStatus(status), ...(isFilledText(detail) && { detail }) };
      return { ...rest, parts: withToolRow(parts, { kind: 'tool', ...row }) };
    }
    case 'question-request': {
      const cards = event.questions.map((asked, index) =>
        questionCard(asked, runId, questionPartAddress(event.requestId, index)),
      );
      return { ...state, parts: [...parts, ...cards] };
    }
    case 'permission-request':
      return state;
    case 'error':
      return { ...rest, parts: settleOpenTools(parts), error: event.message };
    case 'done':
      return { ...rest, parts: settleOpenTools(parts), ...(event.usage && { usage: event.usage }) };
  }
}
