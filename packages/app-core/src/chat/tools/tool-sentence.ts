// A tool row reads as a sentence. Its verb follows what the result says, not how the call ended.
import { APPROVAL_REQUIRED } from '@orvelle/ai/approval-answers.ts';
import type { ToolCallView } from '@orvelle/ai/chat-view-message.ts';
import { SETTLED_TOOL_STATUS } from '@orvelle/ai/run-transcript.ts';
import { memberOf } from '@orvelle/ai/streamed-message.ts';
import { isFailedToolResult, TOOL_FAILED } from '@orvelle/ai/tool-failure.ts';
import { isQuestionTool, normalizeToolKey } from '@orvelle/ai/tool-name.ts';
import { PREVIEW_DETAIL_START } from '@orvelle/runner-protocol/run-events.ts';
import { isObjectLike } from '@orvelle/utils/helpers/records.ts';
import { clip, toolDisplay } from './tool-display.ts';
import { absentRows, isTrueAt, OUTCOMES, refusalOf, stringAt } from './tool-outcomes.ts';

type Call = Pick<ToolCallView, 'name' | 'status' | 'input' | 'output' | 'detail'>;
type Flag = 'yes' | 'no';

export interface ToolSentence {
  /** Under "ai.chat". */
  key: string;
  values: {
    name: string;
    what: string;
    known: Flag;
    reason: string;
    reasoned: Flag;
    count: number;
    counted: Flag;
    action: string;
    periodDays: number;
    timed: Flag;
    absent: number;
  };
}

const SENTENCE_ROOT = 'tool_verb';
const FAILURE_CODE = new RegExp(`^${TOOL_FAILED}:\\s*`);

/** The tools with a sentence of their own. */
export const SENTENCE_TOOLS: ReadonlySet<string> = new Set([
  'ask_user',
  'wealth_status',
  'wealth_guide',
  'wealth_search',
  'wealth_portfolio',
  'wealth_history',
  'wealth_get',
  'wealth_sync_positions',
  'wealth_upsert',
  'wealth_record',
  'wealth_confirm',
  'wealth_incomplete',
  'wealth_undo',
  'wealth_sharing',
  'wealth_settings',
  'wealth_set_update_period',
  'wealth_rebuild_history',
  'wealth_update_settings',
  'wealth_app_links',
  'wealth_spending',
  'wealth_spending_insights',
  'wealth_transactions',
  'wealth_transaction_update',
  'wealth_categorize',
  'wealth_category_create',
  'wealth_category_rename',
  'wealth_category_merge',
  'wealth_category_rules',
  'wealth_category_rule_delete',
  'wealth_recurring',
  'wealth_recurring_update',
  'wealth_banks',
  'wealth_bank_refresh',
  'wealth_bank_disconnect',
  'wealth_bank_account_unlink',
  'wealth_correct_currency',
  'wealth_types',
  'wealth_type_create',
  'wealth_workspaces',
  'wealth_workspace_create',
  'wealth_workspace_invite',
  'wealth_workspace_role',
  'wealth_workspace_remove_member',
]);

/** The code is for the model; the person reads only the reason. */
export const toolResultText = (detail: string) => detail.trim().replace(FAILURE_CODE, '');

/** A coding CLI's call, which has no arguments to show, whose run ended first. It must not read as "Recorded". */
const wasCutOff = ({ name, input, detail = '' }: Call) =>
  input === undefined &&
  // A question was put all the same, and its card says what became of it.
  !isQuestionTool(name) &&
  (detail === SETTLED_TOOL_STATUS || detail.endsWith(` (${SETTLED_TOOL_STATUS})`));

export const toolCallStatus = (call: Call): Call['status'] =>
  call.status === 'done' && (isFailedToolResult(call.detail) || wasCutOff(call)) ? 'error' : call.status;

/** It has changed nothing, and the assistant must put the question to the person in its answer. */
export const awaitsApproval = ({ status, detail }: Call) =>
  status === 'done' && detail?.trim() === APPROVAL_REQUIRED;

export const isAwaitingAnswer = ({ name, status }: Call) => status === 'running' && isQuestionTool(name);

/** Serialised JSON belongs in no sentence and on no pill. */
const plainLine = (text: string) => (/^\s*[{[]/.test(text) ? undefined : clip(text));

const plainReason = (detail = '') => plainLine(toolResultText(detail));

export const toolPill = ({ name, input, detail = '' }: Call) =>
  toolDisplay(name, input).detail ?? plainLine(detail);

/** A settings write that only sets an update period reads as just that. */
function asPeriodCall(call: Call): Call {
  const period = memberOf(call.input, 'update_period');
  if (normalizeToolKey(call.name) !== 'wealth_update_settings' || !isObjectLike(period)) return call;
  if (Object.keys(call.input ?? {}).some((key) => key !== 'update_period' && key !== 'workspace'))
    return call;
  const result = call.output?.updatePeriod;
  return {
    ...call,
    name: 'wealth_set_update_period',
    input: period,
    output: isObjectLike(result) ? result : call.output,
  };
}

/** A coding CLI's row has only its summary to tell by. */
const isPreview = ({ input, output, detail = '' }: Call) =>
  isTrueAt(output, 'preview') || isTrueAt(input, 'preview') || detail.startsWith(PREVIEW_DETAIL_START);

function sentenceSegment(tool: string, call: Call): string {
  const { input, output } = call;
  if (!SENTENCE_TOOLS.has(tool)) return 'other';
  if (isPreview(call)) return 'preview';
  if (tool === 'wealth_upsert' && isTrueAt(input, 'archive')) return 'wealth_upsert.archive';
  if (tool === 'wealth_upsert' && isTrueAt(input, 'restore')) return 'wealth_upsert.restore';
  return tool === 'wealth_sync_positions' && absentRows(output) > 0 ? 'wealth_sync_positions.absent' : tool;
}

const flag = (value: unknown): Flag => (value === undefined ? 'no' : 'yes');

/** `call` carries the status that the row shows: see `toolCallStatus`. */
export function toolSentence(call: Call, locale = 'en'): ToolSentence {
  const read = asPeriodCall(call);
  const { name, status, input, output, detail } = read;
  const tool = normalizeToolKey(name);
  const refusal = status === 'done' ? refusalOf(output) : undefined;
  const hasFailed = status === 'error' || refusal !== undefined;
  const reason = status === 'error' ? plainReason(detail) : refusal;
  const { what, count, periodDays } =
    (hasFailed ? undefined : OUTCOMES.get(tool)?.(input, output, locale)) ?? {};
  return {
    key: `${SENTENCE_ROOT}.${sentenceSegment(tool, read)}.${hasFailed ? 'failed' : status}`,
    values: {
      name: toolDisplay(name).label,
      what: what ?? '',
      known: flag(what),
      reason: reason ?? '',
      reasoned: flag(reason),
      count: count ?? 0,
      counted: flag(count),
      action: stringAt(input, 'action')?.toLowerCase() ?? '',
      periodDays: periodDays ?? 0,
      timed: flag(periodDays),
      absent: hasFailed ? 0 : absentRows(output),
    },
  };
}
