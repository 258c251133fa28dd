import { isOnlyAsking } from '@orvelle/ai/tool-failure.ts';
import { clip, oneLine } from '@orvelle/runner-protocol/continuation.ts';
import type { RunEvent } from '@orvelle/runner-protocol/run-events.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { safeJson } from '@orvelle/utils/helpers/safe-json.ts';
import { RUN_TOOLS_SERVER } from './run-tools.ts';

const SUMMARY_MAX = 120;
const FAILURE_MAX = 2_000;

export interface ToolRow {
  name: string;
  input: unknown;
}

export const startEvent = (row: ToolRow): RunEvent =>
  toolEvent(row, 'started', isOurs(row) ? pathOf(row) : argumentsOf(row));

export function endEvent(row: ToolRow, { failed, text }: { failed: boolean; text: string }): RunEvent {
  if (failed) return toolEvent(row, 'failed', text);
  if (isOurs(row)) return toolEvent(row, 'completed', pathOf(row));
  // A tool of the application refuses with an ordinary result. The row in the chat does not
  // see the result and would show a success.
  const result = safeJson(text);
  if (!isRecord(result)) return toolEvent(row, 'completed', text);
  if (typeof result.error !== 'string') return toolEvent(row, 'completed', flagged(result) ?? text);
  // One that only asks the person something has not failed, and reads as a preview.
  if (isOnlyAsking(result)) return toolEvent(row, 'completed', JSON.stringify({ preview: true, ...result }));
  return toolEvent(row, 'failed', (typeof result.message === 'string' && result.message) || result.error);
}

const isOurs = ({ name }: ToolRow) => name.startsWith(`mcp__${RUN_TOOLS_SERVER}__`);
const pathOf = ({ input }: ToolRow) => (isRecord(input) && typeof input.path === 'string' ? input.path : '');
const argumentsOf = ({ input }: ToolRow) =>
  isRecord(input) && Object.keys(input).length > 0 ? (flagged(input) ?? JSON.stringify(input)) : '';

/**
 * Puts the flag of a call that has written nothing first. The row looks for it there
 * (`PREVIEW_DETAIL_START`, `REPEAT_DETAIL_START`), and the text may be cut at its end.
 */
function flagged(fields: Record<string, unknown>) {
  const flag = ['preview', 'alreadySaved'].find((name) => fields[name] === true);
  return flag && JSON.stringify({ [flag]: true, ...fields });
}

function toolEvent({ name }: ToolRow, status: 'started' | 'completed' | 'failed', text: string): RunEvent {
  const detail = clip(oneLine(text), status === 'failed' ? FAILURE_MAX : SUMMARY_MAX);
  return { type: 'tool', name, status, ...(detail && { detail }) };
}
