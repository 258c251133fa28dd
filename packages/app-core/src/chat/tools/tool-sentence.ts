// A tool row reads as a sentence. Its verb follows what the result says, not how the call ended.
import { APPROVAL_REQUIRED } from '@orvelle/ai/approval-answers.ts';
import type { ToolCallView } from '@orvelle/ai/chat-view-message.ts';
import { SETTLED_TOOL_STATUS } from '@orvelle/ai/run-transcript.ts';
import { memberOf } from '@orvelle/ai/streamed-message.ts';
import { isFailedToolResult, isOnlyAsking, OUTCOME_UNKNOWN } from '@orvelle/ai/tool-failure.ts';
import { isQuestionTool, normalizeToolKey } from '@orvelle/ai/tool-name.ts';
import { oneLine } from '@orvelle/runner-protocol/continuation.ts';
import { PREVIEW_DETAIL_START, REPEAT_DETAIL_START } from '@orvelle/runner-protocol/run-events.ts';
import { isObjectLike } from '@orvelle/utils/helpers/records.ts';
import type { Translate } from '../../i18n/t-dynamic.ts';
import { failureWords, hasCode } from './failure-words.ts';
import { clip, toolDisplay } from './tool-display.ts';
import { absentRows, isTrueAt, OUTCOMES, refusalOf, stringAt } from './tool-outcomes.ts';

type Call = Pick<ToolCallView, 'name' | 'status' | 'input' | 'output' | 'detail'>;
/** What a row tells of a call. `isInDoubt`: a change that may have been made, as nobody heard the outcome. */
type ToldCall = Call & { isInDoubt?: boolean };
type Flag = 'yes' | 'no';

export interface ToolSentence {
  /** The key of the text, under "ai.chat". */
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
const WEALTH_READS = [
  'wealth_status',
  'wealth_guide',
  'wealth_search',
  'wealth_portfolio',
  'wealth_history',
  'wealth_get',
  'wealth_incomplete',
  'wealth_sharing',
  'wealth_settings',
  'wealth_app_links',
  'wealth_spending',
  'wealth_spending_insights',
  'wealth_transactions',
  'wealth_category_rules',
  'wealth_recurring',
  'wealth_banks',
  'wealth_types',
  'wealth_workspaces',
];

/** What coding CLIs and the service call their other tools for reading and searching. */
const OTHER_READS =
  'read read_file list_files grep glob ls list read_directory websearch web_search webfetch web_fetch toolsearch tool_search ' +
  'list_automations list_integrations get_user_profile get_account_status get_ai_settings skills_list skill_get ' +
  'feedback_list knowledge_read';

/** These tools change nothing, so an answer that was lost leaves no doubt. */
const READING_TOOLS: ReadonlySet<string> = new Set([...WEALTH_READS, ...OTHER_READS.split(' ')]);

/** The tools with a sentence of their own. */
export const SENTENCE_TOOLS: ReadonlySet<string> = new Set([
  ...WEALTH_READS,
  'ask_user',
  'wealth_sync_positions',
  'wealth_upsert',
  'wealth_record',
  'wealth_confirm',
  'wealth_undo',
  'wealth_set_update_period',
  'wealth_rebuild_history',
  'wealth_update_settings',
  'wealth_transaction_update',
  'wealth_categorize',
  'wealth_category_create',
  'wealth_category_rename',
  'wealth_category_merge',
  'wealth_category_rule_delete',
  'wealth_recurring_update',
  'wealth_bank_refresh',
  'wealth_bank_disconnect',
  'wealth_bank_account_unlink',
  'wealth_correct_currency',
  'wealth_type_create',
  'wealth_workspace_create',
  'wealth_workspace_invite',
  'wealth_workspace_role',
  'wealth_workspace_remove_member',
]);

/**
 * Whether the run ended before the call had a result. It must not read as "Recorded", unless the arguments
 * show that it was approved.
 */
const wasCutOff = ({ status, input, detail = '' }: Call) =>
  (status === 'error' || input === undefined) &&
  (detail === SETTLED_TOOL_STATUS || detail.endsWith(` (${SETTLED_TOOL_STATUS})`));

/** The call as its row tells it: with the status that its result shows, and words for the person. */
export function toldCall<Part extends Call>(call: Part, t: Translate): Part & ToldCall {
  const { name, status, detail = '' } = call;
  // The question was asked even if the call failed, and its card says what became of it.
  if (status === 'running' || isQuestionTool(name)) return call;
  const isUnheard = wasCutOff(call) || hasCode(detail, OUTCOME_UNKNOWN);
  if (status === 'done' && !isUnheard && !isFailedToolResult(detail)) return call;
  const isInDoubt = isUnheard && !READING_TOOLS.has(normalizeToolKey(name)) && !isPreview(call);
  const words = isInDoubt ? t('ai.chat.tool_reason.in_doubt') : failureWords(detail, t);
  return { ...call, status: 'error', isInDoubt, detail: words };
}

/** Whether the call needs a yes first. It has changed nothing, and the assistant must ask in its answer. */
export const awaitsApproval = ({ status, detail }: Call) =>
  status === 'done' && detail?.trim() === APPROVAL_REQUIRED;

export const isAwaitingAnswer = ({ name, status }: Call) => status === 'running' && isQuestionTool(name);

const isJson = (text: string) => /^\s*[{[]/.test(text);

/**
 * Why a call has failed, whole and on one line, since the person has to act on it. JSON is left out, and so is a
 * reason that is only a code, such as "not_found".
 */
const reasonIn = (text = '') =>
  isJson(text) || /^[a-z\d_.-]*$/.test(text.trim()) ? undefined : oneLine(text);

export function toolPill({ name, status, input, detail = '', isInDoubt }: ToldCall) {
  const shown = toolDisplay(name, input);
  if (shown.detail) return shown.detail;
  // The sentence for a call in doubt does not name the call, so the pill does.
  if (isInDoubt) return shown.label;
  // The sentence of a failure gives its reason, and a question's card says what became of it.
  return status === 'error' || isQuestionTool(name) || isJson(detail) ? undefined : clip(detail);
}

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

/** Whether the call only previewed a change. In the row of a coding CLI, nothing but the detail tells. */
const isPreview = ({ input, output, detail = '' }: Call) =>
  isTrueAt(output, 'preview') ||
  isTrueAt(input, 'preview') ||
  isOnlyAsking(output) ||
  detail.startsWith(PREVIEW_DETAIL_START);

/** Whether the change was on the books before, so that this call has added nothing. */
const isRepeat = ({ output, detail = '' }: Call) =>
  isTrueAt(output, 'alreadySaved') || detail.startsWith(REPEAT_DETAIL_START);

function sentenceSegment(tool: string, call: Call): string {
  const { input, output } = call;
  if (!SENTENCE_TOOLS.has(tool)) return 'other';
  if (isPreview(call)) return 'preview';
  if (isRepeat(call)) return 'already_saved';
  if (tool === 'wealth_upsert' && isTrueAt(input, 'archive')) return 'wealth_upsert.archive';
  if (tool === 'wealth_upsert' && isTrueAt(input, 'restore')) return 'wealth_upsert.restore';
  return tool === 'wealth_sync_positions' && absentRows(output) > 0 ? 'wealth_sync_positions.absent' : tool;
}

const flag = (value: unknown): Flag => (value === undefined ? 'no' : 'yes');

/** Takes a call as `toldCall` returns it. */
export function toolSentence(call: ToldCall, locale = 'en'): ToolSentence {
  const read = asPeriodCall(call);
  const { name, status, input, output, detail } = read;
  const tool = normalizeToolKey(name);
  const refusal = status === 'done' ? refusalOf(output) : undefined;
  const hasFailed = status === 'error' || refusal !== undefined;
  const reason = reasonIn(status === 'error' ? detail : refusal);
  const { what, count, periodDays } =
    (hasFailed ? undefined : OUTCOMES.get(tool)?.(input, output, locale)) ?? {};
  return {
    key: call.isInDoubt
      ? `${SENTENCE_ROOT}.in_doubt`
      : `${SENTENCE_ROOT}.${sentenceSegment(tool, read)}.${hasFailed ? 'failed' : status}`,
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
