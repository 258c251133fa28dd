import type { FirstRecorded } from '@orvelle/wealth/wire/dashboard.ts';
import { expect, it } from 'vitest';
import { englishTranslator } from '../i18n/english-translator.ts';
import { firstRecordedByPoint, netWorthCurve } from './net-worth-curve.ts';

function curveOf(worths: (string | null | undefined)[], firstRecorded?: FirstRecorded[]) {
  const points = worths.map((netWorth, day) => ({ date: `2026-09-0${day + 1}`, netWorth }));
  return netWorthCurve(
    { points, firstRecorded },
    'EUR',
    { locale: 'en', dash: 'unknown' },
    englishTranslator.t,
  );
}

it.each([
  [
    ['0', '0', '50', '0', '-20'],
    [50, 0, -20],
  ],
  [
    [null, '50', undefined, '60'],
    [50, 60],
  ],
  [['0', null, '-5'], []],
])('draws %j as %j', (worths, values) => {
  expect(curveOf(worths).map(({ value }) => value)).toEqual(values);
});

it('indexes every point to the first drawn one', () => {
  expect(curveOf(['0', '200', '206.8', '150']).map(({ indexLabel }) => indexLabel)).toEqual([
    '€200.00 · 0.0%',
    '€206.80 · +3.4%',
    '€150.00 · -25.0%',
  ]);
});

it('marks the point at which a step shows, and no step outside the line', () => {
  const day = (date: string, ...names: string[]) => ({ date: `2026-09-${date}`, count: names.length, names });
  const markers = firstRecordedByPoint(
    ['2026-09-07', '2026-09-14', '2026-09-21'],
    [
      day('14', 'Car'),
      day('22', 'Late'),
      day('07', 'Opening'),
      day('08', 'Flat', 'Loan'),
      day('01', 'Early'),
    ],
  );
  expect([...markers]).toEqual([[1, { count: 3, names: ['Flat', 'Loan', 'Car'] }]]);
});

it.each([
  [1, ['Car'], '1 holding first recorded: Car'],
  [7, [...'ABCDEFG'], '7 holdings first recorded: A, B, C, D, E and 2 more'],
  [40, ['A', 'B'], '40 holdings first recorded: A, B and 38 more'],
])('words a marker of %i', (count, names, line) => {
  const curve = curveOf(['10', '20'], [{ date: '2026-09-02', count, names }]);
  expect(curve.map(({ firstRecorded }) => firstRecorded)).toEqual([null, line]);
});
