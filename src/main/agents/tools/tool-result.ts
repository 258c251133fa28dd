import { fieldsOf, isRecord } from '@orvelle/utils/helpers/records.ts';
import { isSuccess } from '../../backend/backend-call.ts';
import type { ToolsAnswer } from './tool-lane.ts';

export function readAnswer({ status, text }: ToolsAnswer): Record<string, unknown> {
  if (!isSuccess(status)) throw new Error(`Tool call failed (${status}).`);
  const body: unknown = JSON.parse(text);
  return fieldsOf(body);
}

export function readToolResult(value: unknown): unknown {
  const { ok, result, error } = isRecord(value) ? value : ({} as Record<string, unknown>);
  if (ok === true) return result;
  throw new Error(typeof error === 'string' ? error : 'Tool call failed.');
}
