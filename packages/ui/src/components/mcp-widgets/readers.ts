// A tool's answer is outside data. A field of the wrong type is absent: never zero, never a crash.
import type { ToolArguments } from '@orvelle/app-core/mcp-app/view.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import type { DecimalString } from '@orvelle/wealth/decimal.ts';
import { type DatePrecision, isDatePrecision } from '@orvelle/wealth/vocab/record.ts';

export type Fields = Record<string, unknown>;

export const recordOf = (value: unknown) => (isRecord(value) ? value : null);

/** For a record that may be left out. */
export const fieldsOf = (value: unknown): Fields => recordOf(value) ?? {};

export const textOf = (value: unknown) => (typeof value === 'string' ? value : null);

export const numberOf = (value: unknown) => (Number.isFinite(value) ? (value as number) : null);

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const recordsOf = (value: unknown) => listOf(value).filter(isRecord);

export const textsOf = (value: unknown) => listOf(value).filter((each) => typeof each === 'string');

export function decimalOf(value: unknown): DecimalString | null {
  const text = textOf(value)?.trim() ?? '';
  return /^-?\d+(\.\d+)?$/.test(text) ? text : null;
}

export const precisionOf = (value: unknown): DatePrecision => (isDatePrecision(value) ? value : 'DAY');

/** The sentence of a wealth tool's refusal. */
export function refusalMessage(error: string): string | null {
  try {
    const message = textOf(fieldsOf(JSON.parse(error)).message);
    return message?.trim() ? message : null;
  } catch {
    return null;
  }
}

/** What keeps a further read in the workspace of the opening call. */
export function sameWorkspace(input: ToolArguments | undefined): { workspace?: string } {
  const workspace = textOf(input?.workspace);
  return workspace?.trim() ? { workspace } : {};
}

/** Out of an answer of `wealth_app_links`. */
export function appPageUrl(data: unknown, wanted: string): string | null {
  const named = recordsOf(fieldsOf(data).pages).filter(({ page }) => page === wanted);
  return textsOf(named.map(({ url }) => url))[0] ?? null;
}
