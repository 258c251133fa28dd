import { expect, it } from 'vitest';
import { changeOverRange, chartSeriesInRange } from './value-history.ts';

const TODAY = '2026-03-31';

/** "03-05=10" is a reading of 10 euros on 5 March. */
const readings = (text: string) =>
  [...text.matchAll(/([\d-]+)=([\d.]+)([A-Z]*)/g)].map(([, day, value, currency]) => ({
    date: `2026-${day}`,
    value: value!,
    currency: currency || 'EUR',
  }));

it.each([
  ['1M', '01-31=5SEK', '02-28=5SEK 03-31=5SEK'],
  ['1M', '03-10=7 01-05=4 02-01=5', '02-28=5 03-10=7 03-31=7'],
  ['1M', '01-05=4 02-28=5 03-31=6', '02-28=5 03-31=6'],
  ['ALL', '03-10=7 01-05=4 04-01=9', '01-05=4 03-10=7 03-31=7'],
  ['1M', '04-01=9', ''],
] as const)('over %s, "%s" draws "%s"', (range, history, series) => {
  expect(chartSeriesInRange(readings(history), range, TODAY)).toEqual(readings(series));
});

it.each([
  ['03-20=0.3 01-01=9 03-01=0.1', '0.1', '0.2'],
  ['03-01=5 04-02=3', '5', '-2'],
  ['01-01=9 03-01=5', null, null],
  ['03-01=5SEK 03-20=6', null, null],
])('over a month, "%s" changes from %s by %s', (history, start, delta) => {
  expect(changeOverRange(readings(history), '1M', TODAY)).toEqual({ start, delta });
});
