import { expect, it } from 'vitest';
import { formatCostAmount, formatCreditsAmount, formatCurrencyAmount } from './format.ts';

it.each([
  [formatCostAmount(0.005452), '< $0.01'],
  [formatCostAmount(-0.005452), '-< $0.01'],
  [formatCostAmount(0.004, { signed: true }), '+< $0.01'],
  [formatCostAmount(0.01), '$0.01'],
  [formatCostAmount(-0), '$0.00'],
  [formatCostAmount(12, { signed: true }), '+$12.00'],
  [formatCostAmount(0, { signed: true }), '$0.00'],
  [formatCurrencyAmount(1234.5, 'JPY'), '¥1,235'],
  [formatCurrencyAmount(0.4, 'JPY'), '< ¥1'],
  [formatCurrencyAmount(12.3456, 'XY'), 'XY 12.35'],
  [formatCreditsAmount(12345.678901), '12,345.678901'],
  [formatCreditsAmount(12345.678901, { compact: true }), '12,345.68'],
  [formatCreditsAmount(0.1234567, { compact: true }), '0.123457'],
  [formatCreditsAmount(0, { signed: true }), '0'],
])('writes %s as %s', (written, expected) => expect(written).toBe(expected));
