// A refused or failed call answers with a text that begins with its code and a colon.

/** Nobody could be asked, or the approval is past its time. */
export const APPROVAL_NOT_GIVEN = 'approval_not_given';
export const APPROVAL_DECLINED = 'approval_declined';
/** The change is no longer the one that was approved. */
export const APPROVAL_CHANGED = 'approval_changed';
/** It did run, and did not succeed. */
export const TOOL_FAILED = 'tool_failed';
/** No answer came: it may have run. */
export const OUTCOME_UNKNOWN = 'outcome_unknown';
/** The person has gone on to other books, so it did not run in these. */
export const WORKSPACE_CHANGED = 'workspace_changed';

/** In place of a result, for whoever reads the conversation next: their arguments alone would read as a change made. */
export const DENIED_CALL = `${APPROVAL_DECLINED}: not run`;
export const PASSED_OVER_CALL = `${APPROVAL_NOT_GIVEN}: not run`;
/** The same for one that the person approved, when no answer came. */
export const UNANSWERED_CALL = `${OUTCOME_UNKNOWN}: no answer came`;

const CODES = [
  APPROVAL_NOT_GIVEN,
  'approval_invalid',
  APPROVAL_DECLINED,
  APPROVAL_CHANGED,
  TOOL_FAILED,
  OUTCOME_UNKNOWN,
  WORKSPACE_CHANGED,
];

const FAILURE_PREFIXES = ['Invalid input: ', ...CODES.map((code) => `${code}:`)];

export const isFailedToolResult = (output: unknown): boolean =>
  typeof output === 'string' && FAILURE_PREFIXES.some((prefix) => output.trimStart().startsWith(prefix));
