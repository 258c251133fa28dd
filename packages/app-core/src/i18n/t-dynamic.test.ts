import { afterEach, expect, it, vi } from 'vitest';
import { tDynamic } from './t-dynamic.ts';

afterEach(() => vi.restoreAllMocks());

it.each([
  ['total', true, [['[tDynamic] suspicious key: "total"']]],
  ['', true, [['[tDynamic] suspicious key: ""']]],
  ['wealth.total', true, []],
  ['total', false, []],
])('translates %j as it came (development: %s)', (key, isDev, warnings) => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(tDynamic({ t: (name, values) => `${name}:${values?.count}` }, key, { count: 2 }, isDev)).toBe(
    `${key}:2`,
  );
  expect(warn.mock.calls).toEqual(warnings);
});
