import { expect, it } from 'vitest';
import {
  creditBalanceTone,
  formatBillingAmount,
  formatBillingCredits,
  formatBillingHistoryAmount,
  formatCreditBalance,
  formatCreditsAsMoney,
} from './credits.ts';

it.each([
  [20, '$20', '$20.00', '$20.00'],
  ['4.891097', '$4.90', '$4.89', '$4.891097'],
  [0.1 + 0.2, '$0.30', '$0.30', '$0.30'],
  [0.995, '$1.00', '$1.00', '$0.995'],
  [1.005, '$1.01', '$1.01', '$1.005'],
  [19.999, '$20.00', '$20.00', '$19.999'],
  [0.001, '$0.001', '$0.00', '$0.001'],
  [0.00251, '$0.0026', '$0.00', '$0.00251'],
  [0.00201, '$0.003', '$0.00', '$0.00201'],
  [0.000123456, '$0.00013', '$0.00', '$0.000123'],
  [0.0000445, '$0.000045', '$0.00', '$0.000045'],
  [0.0000004, '< $0.000001', '$0.00', '< $0.000001'],
  [-0.0000004, '> -$0.000001', '$0.00', '> -$0.000001'],
  [-2.5, '-$2.50', '-$2.50', '-$2.50'],
  [-0.004, '-$0.004', '$0.00', '-$0.004'],
  [1234567, '$1,234,567', '$1,234,567.00', '$1,234,567.00'],
  [100.0000001, '$100', '$100.00', '$100.00'],
  ['abc', '—', '—', '—'],
  [' ', '—', '—', '—'],
  [Number.POSITIVE_INFINITY, '—', '—', '—'],
])('writes %s credits as the price %s, the balance %s and the ledger amount %s', (credits, ...texts) => {
  expect([
    formatCreditsAsMoney(credits),
    formatCreditBalance(credits),
    formatBillingCredits(credits),
  ]).toEqual(texts);
});

it.each([
  ['5', '+$5.00', '+$5.00'],
  [0, '+$0.00', '+$0.00'],
  ['-0.000044', '-$0.000044', '-< $0.01'],
  [0.0000004, '< +$0.000001', '+< $0.01'],
  ['abc', '—', '—'],
])('writes a movement of %s as %s for an operator and %s for the customer', (amount, ...texts) => {
  expect([formatBillingAmount(amount), formatBillingHistoryAmount(amount)]).toEqual(texts);
});

it.each([
  [-0.01, undefined, 'debt'],
  [0, undefined, 'empty'],
  [0.5, undefined, 'low'],
  [1, undefined, 'ok'],
  [20, 150, 'low'],
  [30, 150, 'ok'],
  [Number.NaN, 150, 'ok'],
])('a balance of %d under a grant of %s is %s', (credits, grant, tone) => {
  expect(creditBalanceTone(credits, grant)).toBe(tone);
});
