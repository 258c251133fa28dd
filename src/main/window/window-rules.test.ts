import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { createCrashBudget } from './crash-budget.ts';
import { createDevServerWatchdog } from './dev-server-watchdog.ts';
import { uniqueDownloadPath } from './downloads.ts';
import { clampToArea, firstRunBounds, parseBounds } from './window-bounds.ts';

const area = { x: 100, y: 25, width: 1440, height: 877 };

it.each([
  ['wide', { width: 900, height: 670 }],
  [null, { width: 900, height: 670 }],
  [
    { width: '1000', height: 700, x: 200 },
    { width: 900, height: 670 },
  ],
  [
    { width: 500, height: 400, x: 'left', more: 1 },
    { width: 800, height: 560 },
  ],
  [
    { width: 3000, height: 700, x: 900, y: 800 },
    { width: 1440, height: 700, x: 100, y: 202 },
  ],
  [
    { width: 1000, height: 700, x: -5000 },
    { width: 1000, height: 700, x: 100 },
  ],
])('restores %j as %j', (stored, expected) => {
  expect(clampToArea(parseBounds(stored), area)).toStrictEqual(expected);
});

it('is never larger than the screen', () => {
  expect(firstRunBounds(area)).toEqual({ width: 1440, height: 877 });
  expect(firstRunBounds({ width: 3840, height: 2160 })).toEqual({ width: 1920, height: 1080 });
  expect(clampToArea({ width: 900, height: 670 }, { ...area, width: 700 }).width).toBe(700);
});

it.each([
  ['report.csv', 'report (2).csv'],
  ['notes', 'notes (1)'],
  ['.env', '.env (1)'],
  ['all.tar.gz', 'all.tar (1).gz'],
  ['../x.csv', 'x.csv'],
])('saves %s as %s', (suggested, expected) => {
  const taken = ['report.csv', 'report (1).csv', 'notes', '.env', 'all.tar.gz'].map((name) =>
    join('/in', name),
  );
  expect(uniqueDownloadPath('/in', suggested, (path) => taken.includes(path))).toBe(join('/in', expected));
});

it('stops reloading a page that keeps crashing, but not for good', () => {
  const mayReload = createCrashBudget();
  expect([0, 1_000, 2_000, 3_000, 61_000].map(mayReload)).toEqual([true, true, true, false, true]);
});

it('gives the development server up after five failures in a row, once', async () => {
  const probe = vi.fn<() => Promise<boolean>>().mockRejectedValue(new Error('refused'));
  const onGone = vi.fn();
  const watchdog = createDevServerWatchdog({ probe, onGone });
  const check = (times: number) => Promise.all(Array.from({ length: times }, watchdog.check));

  await check(4);
  probe.mockResolvedValueOnce(true);
  await check(1);
  expect(watchdog.failures()).toBe(0);
  await check(4);
  expect(onGone).not.toHaveBeenCalled();
  await check(3);
  expect(onGone).toHaveBeenCalledOnce();
});
