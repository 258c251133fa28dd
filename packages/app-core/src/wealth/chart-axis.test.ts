import { expect, it } from 'vitest';
import { formatIndexTick, INDEX_BASE, niceAxis } from './chart-axis.ts';

it.each([
  [[641_000, 690_000], 20_000, [620_000, 640_000, 660_000, 680_000, 700_000]],
  [[620_000, 700_000], 50_000, [600_000, 650_000, 700_000, 750_000]],
  [[500, 500], 20, [460, 480, 500, 520, 540]],
  [[-500], 20, [-540, -520, -500, -480, -460]],
  [[0], 0.5, [-1, -0.5, 0, 0.5, 1]],
  [[0.12, 0.38], 0.2, [0, 0.2, 0.4, 0.6]],
  [[Number.NaN, Number.POSITIVE_INFINITY], 0.5, [-0.5, 0, 0.5, 1, 1.5]],
])('plans %j in steps of %d', (values, step, ticks) => {
  expect(niceAxis(values)).toEqual({ step, ticks, domain: [ticks[0], ticks.at(-1)] });
});

it.each([
  [
    [100, 103.2],
    ['-2%', '0%', '+2%', '+4%'],
  ],
  [
    [100, 100.6],
    ['-0.5%', '0.0%', '+0.5%', '+1.0%'],
  ],
])('labels a curve indexed over %j as %j', (values, labels) => {
  const { ticks, step } = niceAxis(values, { origin: INDEX_BASE });
  expect(ticks.map((tick) => formatIndexTick(tick, { locale: 'en', step }))).toEqual(labels);
});

it('gives no sign to a change that rounds to nothing', () => {
  expect([99.96, 100.04].map((index) => formatIndexTick(index, { locale: 'en', step: 1 }))).toEqual([
    '0%',
    '0%',
  ]);
});
