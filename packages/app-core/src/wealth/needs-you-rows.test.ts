import type { BankNeedReason, IncompleteItem, NeedReason } from '@orvelle/wealth/wire/dashboard.ts';
import { expect, it } from 'vitest';
import { allNeedsYouRows, needsStatesDueDate } from './needs-you-rows.ts';

const dueOn = '2026-03-01';
const item = (reason: NeedReason, more: Partial<IncompleteItem> = {}): IncompleteItem => ({
  holdingId: 'h1',
  name: 'Flat',
  reason,
  dueOn,
  side: 'ASSET',
  ...more,
});
const account = (accountId: string) => ({
  accountId,
  account: 'Broker',
  holdings: 2,
  dueOn,
  lastStatementOn: null,
});
const bank = (reason: string) => ({
  reason: reason as BankNeedReason,
  connectionId: 'c1',
  bank: 'Bank',
  endsOn: null,
  accounts: [],
});

it("folds an account's checks into its row, and counts five over all kinds", () => {
  const rows = allNeedsYouRows({
    banks: ['BANK_PAUSED_CREDITS', 'BANK_ON_FIRE', 'BANK_ACCESS_ENDED'].map(bank),
    accounts: [account('a1'), account('a2')],
    items: [
      item('DUE', { accountId: 'a1' }),
      item('OVERDUE', { accountId: 'a2' }),
      item('MISSING_VALUE', { accountId: 'a1' }),
      item('DUE', { accountId: 'unlisted' }),
      item('DUE', { accountId: null }),
    ],
  });
  expect(rows.map(({ kind, action, overflow }) => [kind, action, overflow])).toEqual([
    ['BANK', 'ADD_CREDITS', false],
    ['BANK', 'RECONNECT', false],
    ['ACCOUNT', 'UPDATE_ACCOUNT', false],
    ['ACCOUNT', 'UPDATE_ACCOUNT', false],
    ['HOLDING', 'RECORD_VALUE', false],
    ['HOLDING', 'STILL_CORRECT', true],
    ['HOLDING', 'STILL_CORRECT', true],
  ]);
});

it.each([
  ['OVERDUE', {}, 'STILL_CORRECT', false, true],
  ['UNPRICED', {}, 'RECORD_VALUE', false, false],
  ['UNPRICED', { feedLinked: false }, 'LINK_PRICE', false, false],
  ['NOT_ON_STATEMENT', {}, 'ABSENT', true, false],
  ['NOT_ON_STATEMENT', { side: 'LIABILITY' }, 'ABSENT', false, false],
  ['EARNINGS_UNKNOWN', {}, 'SET_EARNINGS', false, false],
  ['COST_UNKNOWN', {}, 'SET_COST', false, false],
  ['AWAITING_RATE', {}, 'OPEN', false, true],
] as const)('%s with %j offers %s', (reason, more, action, offersSale, statesDate) => {
  expect(allNeedsYouRows({ items: [item(reason, more)] })).toMatchObject([{ action, offersSale }]);
  expect(needsStatesDueDate(reason)).toBe(statesDate);
});
