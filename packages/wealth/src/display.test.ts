import { afterEach, expect, it, vi } from 'vitest';
import { formatCalendarDate, formatExactMoney } from './display.ts';

afterEach(() => vi.unstubAllEnvs());

it.each([
  ['441000', 'USD', 'en', '$441,000.00'],
  ['441000', 'EUR', 'de', '441.000,00 €'],
  ['12345678901234567.895', 'USD', 'en', '$12,345,678,901,234,567.90'],
  ['-0.004', 'USD', 'en', '-$0.00'],
  ['2.5', 'JPY', 'en', '¥2'],
  ['1.2345', 'KWD', 'en', 'KWD 1.234'],
  ['0.123456789', 'BTC', 'de', '0.12345679 BTC'],
  ['1500', 'ETH', 'en', '1500 ETH'],
  ['1.5', 'btc', 'en', 'BTC 1.50'],
  ['1.005', 'X1', 'en', '1 X1'],
])('writes %s %s in %s as %s', (amount, code, locale, text) => {
  expect(formatExactMoney(amount, code, locale).replaceAll('\u00a0', ' ')).toBe(text);
});

it.each([
  ['DAY', 'Sep 1, 2026'],
  ['MONTH', 'Sep 2026'],
  ['YEAR', '2026'],
  ['UNKNOWN', null],
] as const)('writes a day known to the %s as %s, also far west of Greenwich', (precision, text) => {
  vi.stubEnv('TZ', 'Pacific/Honolulu');
  expect(formatCalendarDate('2026-09-01', precision, 'en')).toBe(text);
});
