import { expect, it, vi } from 'vitest';
import { addMonths, localToday } from './calendar.ts';
import { GROWTH_RANGES, rangeStart } from './ranges.ts';

it.each([
  ['2026-03-31', -1, '2026-02-28'],
  ['2024-03-31', -1, '2024-02-29'],
  ['2100-01-31', 1, '2100-02-28'],
  ['2025-12-15', 1, '2026-01-15'],
  ['2026-01-15', -13, '2024-12-15'],
  ['2026-12-31', 0, '2026-12-31'],
])('moves %s by %i months to %s', (day, months, moved) => {
  expect(addMonths(day, months)).toBe(moved);
});

it.each([
  ['America/Los_Angeles', '2026-12-31'],
  ['Europe/Berlin', '2027-01-01'],
])('in %s it is %s', (zone, day) => {
  vi.stubEnv('TZ', zone);
  vi.useFakeTimers({ now: Date.parse('2027-01-01T01:30:00Z') });
  const today = localToday();
  vi.useRealTimers();
  vi.unstubAllEnvs();
  expect(today).toBe(day);
});

it('opens each range whole months before its end', () => {
  expect(GROWTH_RANGES.map((range) => rangeStart(range, '2026-05-31'))).toEqual([
    '2026-04-30',
    '2026-02-28',
    '2025-11-30',
    '2025-05-31',
    '2021-05-31',
    null,
  ]);
});
