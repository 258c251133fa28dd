import { expect, it } from 'vitest';
import { formatAxisTick } from './format.ts';
import { enumerateBuckets, planMoneyFlow, planValueAxis } from './money-flow-plan.ts';

const window = { from: '2026-08-15T00:00:00Z', to: '2026-08-18T10:00:00Z', bucket: 'day' };
const SINCE = '2026-08-17T09:30:00Z';

const plan = (
  baseCurrency: string,
  revenueByCurrency: Record<string, number>,
  since: string | null = SINCE,
) =>
  planMoneyFlow([{ bucket: '2026-08-17', revenueByCurrency, costUsd: 2 }], {
    baseCurrency,
    costTrackingSince: since,
    window,
  });

it.each([
  ['USD', { USD: 5, EUR: 0 }, SINCE, 'revenue_USD left, cost left', []],
  ['EUR', { GBP: 1, USD: 5, EUR: 4 }, SINCE, 'revenue_EUR left, revenue_USD right, cost right', ['GBP']],
  ['EUR', { USD: -5 }, SINCE, 'revenue_USD left, cost left', []],
  ['EUR', { GBP: -1 }, null, '', ['GBP']],
])('in %s, gives each currency of %o an axis or a note', (base, revenue, since, drawn, notCharted) => {
  const { lines, ...rest } = plan(base, revenue, since);
  expect(lines.map(({ key, axis }) => `${key} ${axis}`).join(', ')).toBe(drawn);
  expect(rest).toMatchObject({ notCharted, hasFigures: true });
});

it('leaves a gap where cost was not measured, and a zero where nothing moved', () => {
  const { rows } = plan('USD', { USD: 5 });
  expect(rows.map(({ cost }) => cost)).toEqual([null, null, 2, 0]);
  expect(rows.map((row) => row.revenue_USD)).toEqual([0, 0, 5, 0]);
});

it.each([
  [270, '$0 $100 $200 $300'],
  [-25, '-$30 -$20 -$10 $0'],
  [1.3, '$0 $1 $2'],
  [0.9, '$0 $0.5 $1'],
  [0.013, '$0 $0.01 $0.02'],
  [0.0036, '$0 $0.002 $0.004'],
])('puts a revenue of %d between ticks that are what their labels say', (USD, labels) => {
  const { ticks } = planValueAxis(plan('USD', { USD }, null), 'left');
  expect(ticks.map((tick) => formatAxisTick(tick, 'USD')).join(' ')).toBe(labels);
});

it('lists every month that a window touches, and nothing for one it cannot read', () => {
  const months = enumerateBuckets({ ...window, from: '2025-08-31T23:00:00Z', bucket: 'month' });
  expect([months.length, months[0], months.at(-1)]).toEqual([13, '2025-08-01', '2026-08-01']);
  expect(enumerateBuckets({ ...window, from: 'soon' })).toEqual([]);
});
