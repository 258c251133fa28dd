import { expect, it } from 'vitest';
import { keyed, mintSession, refusal } from '../tools/test-tools.ts';
import { accepted, expectRefusal, withEmptyBooks } from './test-books.ts';

const books = withEmptyBooks();
const bond = () => books.add('government-bond', { quantity: '10000', value: '9850' });
const shares = () => books.add('private-company-shares', { quantity: '20', value: '600' });

it.each([
  ['bond', '1000', '98.5%', '10835', bond],
  ['bond', '1000', '98,5 %', '10835', bond],
  ['bond', '1000', '0.985', '10835', bond],
  ['company', '2', '900', '2400', shares],
])('more of a %s, %s at %s, makes it %s', async (_, quantity, unitPrice, value, open) => {
  const id = await open();
  await accepted(books.record(id, { action: 'buy', quantity, unitPrice }));
  expect((await books.detail(id)).value.native).toBe(value);
});

it.each([
  ['bought', bond, { action: 'buy', unitPrice: '98.5' }, 'Type 98.5%'],
  ['sold', bond, { action: 'sell', unitPrice: '98.5', remainingValue: '9000' }, 'Type 98.5%'],
  ['in pence', shares, { action: 'buy', unitPrice: '3012' }, 'Type 30.12'],
  ['a hundredth', shares, { action: 'buy', unitPrice: '0.3' }, 'Type 30,'],
])('asks about a price that is a hundred times off: %s', async (_, open, event, sentence) => {
  const id = await open();
  await expectRefusal(books.record(id, { quantity: '2', ...event }), 'validation', sentence);
  const { unitPrice: unit_price, remainingValue: remaining_value, action } = event as Record<string, string>;
  const asked = { holding_id: id, action, quantity: 2, unit_price, remaining_value };
  const tools = await mintSession(books.client);
  expect(await tools.call('wealth_record', keyed(asked))).toMatchObject(refusal('validation', sentence));
  // The total says that it is meant.
  await accepted(books.record(id, { quantity: '2', ...event, unitPrice: null, amount: '500' }));
});

it('compares a price with that of its day, and no old cost at all', async () => {
  const id = await books.add('token-self-custody', { quantity: '1', attributes: { ticker: 'BTC' } });
  const gift = { action: 'gift_in', quantity: '1', unitPrice: '700', basisTreatment: 'CARRY' };
  await accepted(books.record(id, gift));
  await expectRefusal(books.record(id, { ...gift, basisTreatment: 'STEP_UP' }), 'validation', 'on record');
});
