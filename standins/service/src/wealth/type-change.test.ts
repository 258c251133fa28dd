import type { NetWorthSeries } from '@orvelle/wealth/wire/dashboard.ts';
import { expect, it } from 'vitest';
import { accepted, agreedNetWorth, expectRefusal, TODAY, withEmptyBooks } from './test-books.ts';

const books = withEmptyBooks();
const retype = (id: string, type: string) => accepted(books.patch(id, { type }));

async function history(to: string) {
  const { points } = await books.get<NetWorthSeries>(`/series?from=${TODAY}&to=${to}&step=1`);
  return points.map(({ netWorth }) => netWorth);
}

it.each([
  ['hedge-fund-interest', 'savings-account', 'CUR', '1000'],
  ['hedge-fund-interest', 'car', 'ITEM', '1'],
  ['hedge-fund-interest', 'common-stock', 'SHARE', '10'],
  ['hedge-fund-interest', 'gold-bullion', 'TROY_OZ', null],
  ['vaulted-metal-account', 'gold-bullion', 'GRAM', '10'],
  ['savings-account', 'hedge-fund-interest', 'UNIT', null],
  ['car', 'hedge-fund-interest', 'UNIT', null],
  ['car', 'savings-account', 'CUR', '1000'],
])('a %s that turns out to be a %s is kept in %s: %s', async (from, to, unit, quantity) => {
  const counted = from === 'car' || from === 'savings-account' ? {} : { quantity: '10' };
  const id = await books.add(from, { value: '1000', ...counted });
  await accepted(books.patch(id, { costBasis: '800' }));
  books.goTo('2026-06-17');
  const before = await books.detail(id);
  const receipt = await retype(id, to);
  expect(await books.detail(id)).toMatchObject({
    unit,
    quantity,
    value: { native: '1000' },
    costBasis: { total: '800' },
    freshness: before.freshness,
  });
  expect(await history('2026-06-17')).toEqual(['1000', '1000', '1000']);
  await accepted(books.undo(receipt));
  expect({ ...(await books.detail(id)), restating: false }).toEqual(before);
});

it('goes on by its value, also for what is entered later for a day before the change', async () => {
  const id = await books.add('hedge-fund-interest', { quantity: '10', value: '1000' });
  books.goTo('2026-06-17');
  await accepted(books.record(id, { action: 'buy', quantity: '5', amount: '600' }));
  await accepted(books.record(id, { action: 'sell', quantity: '3', amount: '400', remainingValue: '1300' }));
  books.goTo('2026-06-18');
  const receipt = await retype(id, 'uk-sipp');
  await accepted(books.record(id, { action: 'deposit', amount: '50' }));
  await accepted(books.record(id, { action: 'deposit', amount: '7', date: '2026-06-16' }));
  expect(await history('2026-06-18')).toEqual(['1000', '1007', '1300', '1350']);
  await expectRefusal(books.undo(receipt), 'superseded');

  await retype(id, 'hedge-fund-interest');
  await accepted(books.record(id, { action: 'adjust', quantity: '20' }));
  expect(await books.detail(id)).toMatchObject({ quantity: '20', value: { native: '1350' } });
  expect(await history('2026-06-18')).toEqual(['1000', '1007', '1300', '1350']);
  await agreedNetWorth(books);
});

it('keeps the last price, and the history, of what a feed had valued', async () => {
  const id = await books.add('equity-etf', { quantity: '10', attributes: { ticker: 'WRLD' } });
  const other = await books.add('equity-etf', { quantity: '10', attributes: { ticker: 'WRLD' } });
  books.goTo('2026-06-18');
  const before = await history('2026-06-18');
  await retype(id, 'uk-sipp');
  await retype(other, 'fine-art');
  expect(await history('2026-06-18')).toEqual(before);
  for (const each of [id, other])
    expect(await books.detail(each)).toMatchObject({ livePriced: false, freshness: { evidence: 'MARKET' } });
  await accepted(books.patch(other, { attributes: { artist: 'Ahlberg' } }));
  expect(await history('2026-06-18')).toEqual(before);
});
