// A refused or failed call answers with a text that begins with its code and a colon.

/** Nobody could be asked, or the approval is past its time. */
export const APPROVAL_NOT_GIVEN = 'approval_not_given';
export const APPROVAL_DECLINED = 'approval_declined';
/** The change is no longer the one that was approved. */
export const APPROVAL_CHANGED = 'approval_changed';
/** The only code of a call that did run. */
export const TOOL_FAILED = 'tool_failed';

const FAILURE_PREFIXES = [
  'Invalid input: ',
  ...[APPROVAL_NOT_GIVEN, 'approval_invalid', APPROVAL_DECLINED, APPROVAL_CHANGED, TOOL_FAILED].map(
    (code) => `${code}:`,
  ),
];

export const isFailedToolResult = (output: unknown): boolean =>
  typeof output === 'string' && FAILURE_PREFIXES.some((prefix) => output.trimStart().startsWith(prefix));
