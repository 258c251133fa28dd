import { expect, it } from 'vitest';
import { ledgerDescriptionAsMoney, readAiUsageDescription } from './ledger-description.ts';

it.each([
  ['Auto top-up: 10 credits', 'Auto top-up: $10.00 of balance'],
  ['Used 4.4e-7 credits', 'Used < $0.000001 of balance'],
  ['Used $0.000044 in credits', 'Used $0.000044 of balance'],
  ['Granted +5 credits', 'Granted +$5.00 of balance'],
  ['Charged 3 credits, 2 credits refunded', 'Charged $3.00 of balance, $2.00 of balance refunded'],
  ['Admin set credits to +100', 'An admin set the balance to $100.00'],
  ['Credits adjusted to -2.5', 'Balance set to -$2.50'],
  ['Reversed custom credits: 25', 'Reversed balance top-up: $25.00'],
])('reads "%s" as "%s"', (stored, text) => {
  expect(ledgerDescriptionAsMoney(stored)).toBe(text);
});

it.each(['v2 credits', 'x-5 credits', '5 creditsX', 'Auto top-up: 1,000 credits', 'Used 1,000.5 credits'])(
  'leaves "%s" as stored',
  (stored) => {
    expect(ledgerDescriptionAsMoney(stored)).toBe(stored);
  },
);

it.each([
  ['AI usage: m (5280 in / 159 out)', { inputTokens: 5280, outputTokens: 159, feeUsd: null }],
  [
    'AI usage: m (free) (1 in / 2 out, incl. $0.0042 provider fees)',
    { inputTokens: 1, outputTokens: 2, feeUsd: 0.0042 },
  ],
  ['AI usage: m (5280 in / 159 out', null],
])('finds in "%s": %j', (description, parts) => {
  expect(readAiUsageDescription(description)).toEqual(parts);
});
