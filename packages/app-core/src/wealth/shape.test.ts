import { describe, expect, it } from 'vitest';
import { allocationRows, liquidityRows, lookThroughDiffers, seriesPoints } from './shape.ts';

describe('the ring', () => {
  const five = { CASH: '9', FUND: '100.00', CRYPTO: '30', VEHICLE: '30', REAL_ESTATE: '30.7' };

  it('names the five largest, equals in the order given, and merges the rest exactly', () => {
    const rows = allocationRows({ BUSINESS: '0.1', ...five, INSURANCE: '0.2' });
    expect(rows.map(({ key, amount, pct, colorVar }) => [key, amount, pct, colorVar])).toEqual([
      ['FUND', '100.00', '50', 'var(--chart-1)'],
      ['REAL_ESTATE', '30.7', '15.35', 'var(--chart-2)'],
      ['CRYPTO', '30', '15', 'var(--chart-3)'],
      ['VEHICLE', '30', '15', 'var(--chart-4)'],
      ['CASH', '9', '4.5', 'var(--chart-5)'],
      ['OTHER', '0.3', '0.15', 'var(--muted-foreground)'],
    ]);
  });

  it('leaves out debts, strangers and what is not above zero', () => {
    expect(allocationRows({ ...five, MORTGAGE: '500', OTHER: '5', BUSINESS: '0', INSURANCE: '-1' })).toEqual(
      allocationRows(five),
    );
  });

  it.each([
    [{ FUND: '1200.00' }, false],
    [{ PUBLIC_EQUITY: '1200' }, true],
    [{ FUND: '1200.01' }, true],
    [{ FUND: '1200', CASH: '1' }, true],
  ])('of a fund of 1200 is changed by looking through to %j: %s', (lookThrough, differs) => {
    expect(lookThroughDiffers({ FUND: '1200' }, lookThrough)).toBe(differs);
  });
});

it('lays the bar out fastest first, each bucket in its own colour', () => {
  expect(liquidityRows({ LOCKED: '75', SEMI: '0', FROZEN: '5', CASH: '25' })).toEqual([
    {
      bucket: 'CASH',
      labelKey: 'wealth.liquidity.cash',
      amount: '25',
      pct: '25',
      colorVar: 'var(--chart-1)',
    },
    {
      bucket: 'LOCKED',
      labelKey: 'wealth.liquidity.locked',
      amount: '75',
      pct: '75',
      colorVar: 'var(--chart-5)',
    },
  ]);
});

it('plots a number and labels the exact amount', () => {
  expect(
    seriesPoints([{ date: '2026-01-01', netWorth: '652300.5' }], 'USD', { locale: 'en', dash: 'unknown' }),
  ).toEqual([{ date: '2026-01-01', value: 652300.5, label: '$652,300.50' }]);
});
