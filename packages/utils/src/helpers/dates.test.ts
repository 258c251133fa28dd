import { afterEach, expect, it, vi } from 'vitest';
import { formatDate, formatRelativeFromNow, formatRelativeTime } from './dates.ts';

const evening = new Date(2026, 11, 21, 18, 32);
const HOUR = 3600;
const DAY = 24 * HOUR;

afterEach(() => vi.useRealTimers());

it.each([
  ['short', 'Dec 21, 2026'],
  ['long', 'December 21, 2026'],
  ['datetime', 'Dec 21, 06:32 PM'],
] as const)('writes the %s shape as %s', (format, text) => {
  expect(formatDate(evening.toISOString(), format).replace(/\s/g, ' ')).toBe(text);
});

it.each([null, undefined, '', 'not a date'])('has no date for %j', (date) => {
  expect([formatDate(date), formatRelativeTime(date)]).toEqual(['N/A', '']);
});

it.each([
  [-90, 'now'],
  [0, 'now'],
  [59, '59 seconds ago'],
  [119, '1 minute ago'],
  [DAY - 1, '23 hours ago'],
  [DAY, 'yesterday'],
  [7 * DAY - 1, '6 days ago'],
  [7 * DAY, 'Dec 14, 2026'],
])('writes what happened %d seconds ago as %s', (seconds, text) => {
  vi.useFakeTimers({ now: evening });
  expect(formatRelativeTime(evening.getTime() - seconds * 1000)).toBe(text);
});

it.each([
  [-0.5, 'now'],
  [59.5, 'in 60 seconds'],
  [-59.5, '59 seconds ago'],
  [-90, '1 minute ago'],
  [DAY, 'tomorrow'],
  [30 * DAY, 'in 4 weeks'],
  [365 * DAY, 'in 12 months'],
  [366 * DAY, 'next year'],
  [-730 * DAY, '2 years ago'],
])('writes %d seconds from now as %s', (seconds, text) => {
  expect(formatRelativeFromNow(seconds * 1000, 0)).toBe(text);
});
