import { expect, it, vi } from 'vitest';
import { replaceFile } from './replace-file.ts';

/** A rename that fails the given number of times. */
const failing = (code: string, times: number) =>
  vi.fn((_from: unknown, _to: unknown) => {
    if (times-- > 0) throw Object.assign(new Error(code), { code });
  });

it('waits until nobody reads the old file', () => {
  const rename = failing('EPERM', 3);
  replaceFile('chat.json', 'draft', rename);
  expect(rename.mock.calls).toEqual(Array(4).fill(['draft', 'chat.json']));
});

it.each([
  ['EBUSY', Number.POSITIVE_INFINITY],
  ['ENOSPC', 1],
])('gives up on %s, which comes %d times', (code, times) => {
  expect(() => replaceFile('chat.json', 'draft', failing(code, times))).toThrow(code);
});
