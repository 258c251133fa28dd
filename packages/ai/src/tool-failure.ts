// The result of a call that was refused or has failed is a text that begins with one of these codes and a
// colon.
import { memberOf } from './streamed-message.ts';

/** Nobody could be asked for approval, or the person did not decide. */
export const APPROVAL_NOT_GIVEN = 'approval_not_given';
export const APPROVAL_DECLINED = 'approval_declined';
/** The change would no longer do what the person approved. */
export const APPROVAL_CHANGED = 'approval_changed';
/** The tool ran, and did not succeed. */
export const TOOL_FAILED = 'tool_failed';
/** No answer came, so the tool may or may not have run. */
export const OUTCOME_UNKNOWN = 'outcome_unknown';
/** The service could not be asked, so the tool did not run. */
export const TOOLS_UNREACHED = 'tools_unreached';
/** The person has gone on to another workspace, so the tool did not run in the one it was meant for. */
export const WORKSPACE_CHANGED = 'workspace_changed';

/**
 * These stand in the conversation where a call has no result. Without one, a model that reads the
 * conversation later would take the call's arguments for a change that was made.
 */
export const DENIED_CALL = `${APPROVAL_DECLINED}: not run`;
export const UNDECIDED_CALL = `${APPROVAL_NOT_GIVEN}: not run`;
/** Stands in the conversation for a call that the person approved, but that nobody has answered. */
export const UNANSWERED_CALL = `${OUTCOME_UNKNOWN}: no answer came`;

/** Set where a tool of the books asks the person something that a date answers. Each has the words of its button. */
export const datesOffered = (result: unknown) =>
  memberOf(result, 'dates') as Record<string, string> | undefined;

/** Set where a tool of the books can read in two ways what was `typed`, and asks which is `meant`. */
export const readingsOffered = (result: unknown) =>
  memberOf(result, 'readings') as { question: string; typed: string; meant: string[] } | undefined;

/** Whether a tool has refused only to ask. Nothing has failed then, and nothing is written. */
export const isOnlyAsking = (result: unknown): boolean =>
  Boolean(datesOffered(result) ?? readingsOffered(result));

const CODES = [
  APPROVAL_NOT_GIVEN,
  'approval_invalid',
  APPROVAL_DECLINED,
  APPROVAL_CHANGED,
  TOOL_FAILED,
  OUTCOME_UNKNOWN,
  TOOLS_UNREACHED,
  WORKSPACE_CHANGED,
];

const FAILURE_PREFIXES = ['Invalid input: ', ...CODES.map((code) => `${code}:`)];

export const isFailedToolResult = (output: unknown): boolean =>
  typeof output === 'string' && FAILURE_PREFIXES.some((prefix) => output.trimStart().startsWith(prefix));
