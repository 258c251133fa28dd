import { expect, it } from 'vitest';
import {
  BridgeValidationError,
  requireBoundedString,
  requireFiniteNumber,
  requireNonEmptyString,
  requireOptionalString,
  requireRecord,
  requireStringRecord,
} from './ipc-guards.ts';

const bounded = (value: unknown, label: string) => requireBoundedString(value, label, 4);

it.each([
  ['null for an object', requireRecord, null, 'f requires an object'],
  ['a list for an object', requireRecord, [], 'f requires an object'],
  ['a number for a text', requireNonEmptyString, 5, 'f requires a string'],
  ['an empty text', requireNonEmptyString, '', 'f requires a non-empty string'],
  ['null for an optional text', requireOptionalString, null, 'f requires a string'],
  ['three characters of two bytes under a ceiling of four', bounded, 'äöü', 'f exceeds the 4-byte limit'],
  ['a numeric text for a number', requireFiniteNumber, '5', 'f requires a finite number'],
  ['an infinity', requireFiniteNumber, Number.POSITIVE_INFINITY, 'f requires a finite number'],
  ['one number among texts', requireStringRecord, { a: 'x', b: 1 }, 'f requires string values'],
])('refuses %s', (_what, guard, value, message) => {
  expect(() => guard(value, 'f')).toThrow(new BridgeValidationError(message));
});

it('passes what keeps the contract, up to the ceiling', () => {
  expect(bounded('äö', 'f')).toBe('äö');
  expect(requireOptionalString(undefined, 'f')).toBeUndefined();
  const headers = { accept: 'text/plain' };
  const copy = requireStringRecord(headers, 'f');
  headers.accept = 'changed later';
  expect(copy).toEqual({ accept: 'text/plain' });
});
