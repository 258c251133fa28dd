import { expect, it } from 'vitest';
import { formatMoneyToCent, formatNumber } from './money.ts';

it('groups thousands, never right after the minus', () => {
  expect(formatNumber(1234567.891, 2)).toBe('1,234,567.89');
  expect(formatNumber(-123456.5, 1, ',', '.')).toBe('-123.456,5');
  expect(formatNumber(Number.NaN)).toBe('0');
});

it.each([
  [0.995, undefined, '$1.00'],
  [-0.25, 'usd', '-$0.25'],
  [0.004, undefined, '< $0.01'],
  [-0, undefined, '$0.00'],
  [10, 'EUR', 'EUR 10.00'],
  [1234.5, 'jpy', 'JPY 1,235'],
  [0.4, 'JPY', '< JPY 1'],
  [Number.NaN, undefined, '—'],
])('writes %d in %s as %s', (value, currency, text) => {
  expect(formatMoneyToCent(value, { currency })).toBe(text);
});
