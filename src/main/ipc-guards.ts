import { isRecord } from '@orvelle/utils/helpers/records.ts';

/** Thrown when the page's input breaks a call's contract. The message names the offending field. */
export class BridgeValidationError extends Error {
  override readonly name = 'BridgeValidationError';
}

export function refuse(label: string, text: string): never {
  throw new BridgeValidationError(`${label}${text}`);
}

export function requireRecord(value: unknown, label: string): Record<string, unknown> {
  return isRecord(value) ? value : refuse(label, ' requires an object');
}

export function requireString(value: unknown, label: string): string {
  return typeof value === 'string' ? value : refuse(label, ' requires a string');
}

export function requireNonEmptyString(value: unknown, label: string): string {
  return requireString(value, label) || refuse(label, ' requires a non-empty string');
}

/** The ceiling is inclusive and counts UTF-8 bytes, not characters. */
export function requireBoundedString(value: unknown, label: string, maxBytes: number): string {
  const text = requireNonEmptyString(value, label);
  return Buffer.byteLength(text) <= maxBytes ? text : refuse(label, ` exceeds the ${maxBytes}-byte limit`);
}

export function requireFiniteNumber(value: unknown, label: string): number {
  return typeof value === 'number' && Number.isFinite(value)
    ? value
    : refuse(label, ' requires a finite number');
}

export function requireBoolean(value: unknown, label: string): boolean {
  return typeof value === 'boolean' ? value : refuse(label, ' requires a boolean');
}

export function requireOptionalString(value: unknown, label: string): string | undefined {
  return value === undefined ? undefined : requireString(value, label);
}

/** A copy, so that later changes to the caller's object cannot reach what was checked. */
export function requireStringRecord(value: unknown, label: string): Record<string, string> {
  const entries = Object.entries(requireRecord(value, label));
  if (!entries.every((entry): entry is [string, string] => typeof entry[1] === 'string')) {
    return refuse(label, ' requires string values');
  }
  return Object.fromEntries(entries);
}
