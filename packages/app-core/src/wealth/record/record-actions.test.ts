import { RECORD_ACTIONS } from '@orvelle/wealth/vocab/holding-writes.ts';
import { expect, it } from 'vitest';
import { type RecordActionShape, recordActionGroups, recordActionShape } from './record-actions.ts';

it.each`
  side           | balance  | livePriced | everyday                               | more
  ${'ASSET'}     | ${true}  | ${false}   | ${'valuation income deposit withdraw'} | ${'buy fee interest tax gift_in gift_out write_off'}
  ${'ASSET'}     | ${true}  | ${true}    | ${'adjust income deposit withdraw'}    | ${'buy fee interest tax gift_in gift_out write_off'}
  ${'ASSET'}     | ${false} | ${false}   | ${'valuation income buy sell'}         | ${'deposit withdraw fee interest tax gift_in gift_out write_off adjust'}
  ${'ASSET'}     | ${false} | ${true}    | ${'adjust income buy sell'}            | ${'deposit withdraw fee interest tax gift_in gift_out write_off'}
  ${'LIABILITY'} | ${true}  | ${false}   | ${'valuation repay borrow'}            | ${'fee interest tax write_off'}
  ${'LIABILITY'} | ${true}  | ${true}    | ${'adjust repay borrow'}               | ${'fee interest tax write_off'}
  ${'LIABILITY'} | ${false} | ${false}   | ${'valuation repay borrow'}            | ${'fee interest tax write_off adjust'}
  ${'LIABILITY'} | ${false} | ${true}    | ${'adjust repay borrow'}               | ${'fee interest tax write_off'}
`('offers on $side (balance $balance, feed $livePriced): $everyday', ({ everyday, more, ...holding }) => {
  expect(recordActionGroups({ ...holding, handValued: false })).toEqual({
    everyday: everyday.split(' '),
    more: more.split(' '),
  });
});

/** The fields asked, an optional one with a question mark. */
function fieldsOf({ basis, ...needs }: RecordActionShape) {
  const asked = Object.entries(needs).filter(([, need]) => need !== 'absent');
  const fields = asked.map(([field, need]) => (need === 'optional' ? `${field}?` : field));
  return [...fields, ...(basis ? ['basis'] : [])].join(' ');
}

const ASKED = {
  valuation: ['amount', 'amount'],
  buy: ['amount', 'amount? quantity unitPrice?'],
  sell: ['amount', 'amount quantity unitPrice? rest'],
  deposit: ['amount', 'amount? quantity unitPrice?'],
  withdraw: ['amount', 'amount? quantity unitPrice?'],
  income: ['amount', 'amount'],
  fee: ['amount', 'amount'],
  interest: ['amount', 'amount'],
  tax: ['amount', 'amount'],
  gift_in: ['amount basis', 'amount? quantity unitPrice? basis'],
  gift_out: ['amount basis', 'amount? quantity unitPrice? rest basis'],
  write_off: ['amount?', 'amount? quantity? rest'],
  repay: ['amount', 'amount'],
  borrow: ['amount', 'amount'],
  adjust: ['amount', 'quantity rest'],
} as const;

it.each(RECORD_ACTIONS)('asks for %s what the service reads', (action) => {
  const [ofBalance, ofCounted] = ASKED[action];
  const asked = (balance: boolean, handValued: boolean) =>
    fieldsOf(recordActionShape(action, { side: 'ASSET', livePriced: false, balance, handValued }));
  expect(asked(true, true)).toBe(ofBalance);
  expect(asked(false, true)).toBe(ofCounted);
  expect(asked(false, false)).toBe(ofCounted.replace(' rest', ''));
});
