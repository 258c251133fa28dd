// The service limits what can be added to a stored transcript at once, so a row keeps little of its call.
import { APPROVAL_REQUIRED, isApprovalRequiredAnswer } from '@orvelle/ai/approval-answers.ts';
import type { ToolCallView } from '@orvelle/ai/chat-view-message.ts';
import { isText, jsonTextOf, memberOf, type ToolCallPart } from '@orvelle/ai/streamed-message.ts';
import { isSkippedQuestionResult } from '@orvelle/ai/suspended-question.ts';
import { DENIED_CALL, isFailedToolResult } from '@orvelle/ai/tool-failure.ts';
import { isQuestionTool } from '@orvelle/ai/tool-name.ts';
import { isObjectLike, isRecord } from '@orvelle/utils/helpers/records.ts';
import { clip } from '../tools/tool-display.ts';

const SUMMARY_MAX = 120;
/** A failure keeps more, since the opened row shows its whole reason. */
const FAILURE_SUMMARY_MAX = 2000;
const MAX_TOOL_OUTPUT_JSON = 2000;

export const isSettledCall = ({ state }: ToolCallPart) => state.startsWith('output-');

function toolStatus(state: string): ToolCallView['status'] {
  if (state === 'output-available') return 'done';
  return state === 'output-error' || state === 'output-denied' ? 'error' : 'running';
}

function summarize(value: unknown, max = SUMMARY_MAX): string | undefined {
  if (value === null) return undefined;
  return clip(isText(value) ? value : (jsonTextOf(value) ?? ''), max);
}

const hasMembers = (value: object) => Object.keys(value).length > 0;

/** Undefined for a call without arguments, so that the row's pill shows the detail instead. */
const toolInput = (input: unknown) => (isObjectLike(input) && hasMembers(input) ? input : undefined);

const scalarsOf = (record: Record<string, unknown>) =>
  Object.fromEntries(
    Object.entries(record).filter(
      ([, value]) => value === null || ['string', 'number', 'boolean'].includes(typeof value),
    ),
  );

function toolOutput(output: unknown): ToolCallView['output'] {
  if (!isRecord(output)) return undefined;
  const fits = (jsonTextOf(output)?.length ?? Infinity) <= MAX_TOOL_OUTPUT_JSON;
  const kept = fits ? output : scalarsOf(output);
  return hasMembers(kept) ? kept : undefined;
}

/** The result that a widget can draw. A refusal is none: the row's sentence tells it. */
function structuredOutput(output: unknown): ToolCallView['answer'] {
  if (typeof output === 'number' || typeof output === 'boolean') return output;
  return isObjectLike(output) && !isText(memberOf(output, 'error')) ? output : undefined;
}

function detailOf({ state, input, output, errorText }: ToolCallPart, isQuestion: boolean) {
  if (state === 'output-error') return summarize(errorText, FAILURE_SUMMARY_MAX);
  if (state === 'output-denied') return DENIED_CALL;
  if (state !== 'output-available') return isQuestion ? undefined : summarize(input);
  if (isApprovalRequiredAnswer(output)) return APPROVAL_REQUIRED;
  return summarize(output, isFailedToolResult(output) ? FAILURE_SUMMARY_MAX : SUMMARY_MAX);
}

/** What other parts of the same message say of its calls. */
export interface CallNotes {
  keptAnswers: ReadonlyMap<ToolCallPart, unknown>;
  skipped: ReadonlySet<ToolCallPart>;
}

const views = new WeakMap<ToolCallPart, ToolCallView | null>();

/** The same call has the same view, so that its row is not drawn again with each word that follows it. */
export function toToolCallView(call: ToolCallPart, notes: CallNotes): ToolCallView | null {
  if (notes.keptAnswers.has(call) || notes.skipped.has(call)) return viewOf(call, notes);
  const view = views.get(call) ?? viewOf(call, notes);
  views.set(call, view);
  return view;
}

function viewOf(call: ToolCallPart, notes: CallNotes): ToolCallView | null {
  const name = call.type === 'dynamic-tool' ? call.toolName : call.type.slice('tool-'.length);
  if (!isText(name)) return null;
  const { toolCallId } = call;
  const isQuestion = isQuestionTool(name);
  const hasResult = call.state === 'output-available' && !isApprovalRequiredAnswer(call.output);
  const skipped =
    isQuestion && ((hasResult && isSkippedQuestionResult(call.output)) || notes.skipped.has(call));
  const input = toolInput(call.input);
  const output = hasResult ? toolOutput(call.output) : undefined;
  const detail = detailOf(call, isQuestion);
  const fullResult = notes.keptAnswers.has(call) ? notes.keptAnswers.get(call) : call.output;
  const answer = hasResult && !skipped ? structuredOutput(fullResult) : undefined;
  return {
    kind: 'tool',
    name,
    ...(!isSettledCall(call) && { toolCallId }),
    status: skipped ? 'done' : toolStatus(call.state),
    ...(input && { input }),
    ...(output && { output }),
    ...(detail && { detail }),
    ...(answer !== undefined && { answer }),
    ...(skipped && { skipped }),
  };
}
