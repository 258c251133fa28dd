import type { HoldingListPage } from '@orvelle/wealth/wire/holdings.ts';
import type { InvestmentsSummary } from '@orvelle/wealth/wire/investments.ts';
import { beforeEach, expect, it } from 'vitest';
import { accepted, agreedNetWorth, expectRefusal, netOfList, withEmptyBooks } from './test-books.ts';

const books = withEmptyBooks();
const archive = (id: string) => accepted(books.post(`/holdings/${id}/archive`));
const restore = (id: string) => accepted(books.post(`/holdings/${id}/restore`));

/** Half of the portfolio is the reader's. It holds a fund, and a pension with money in it. */
let portfolio: string;
let fund: string;
let pension: string;
let cash: string;

beforeEach(async () => {
  portfolio = await books.add('managed-robo-portfolio', { value: '1' });
  fund = await books.add('hedge-fund-interest', { quantity: '10', value: '12000' });
  pension = await books.add('uk-sipp', {});
  cash = await books.add('savings-account', { value: '4000' });
  await accepted(books.patch(portfolio, { yourShare: '50' }));
  await accepted(books.patch(cash, { parent: pension }));
  for (const id of [fund, pension]) await accepted(books.patch(id, { parent: portfolio }));
  books.goTo('2026-06-16');
  expect(await agreedNetWorth(books)).toBe('8000');
});

it('takes what is inside a wrapper off the books and back with it', async () => {
  const archiving = await archive(portfolio);
  expect(await agreedNetWorth(books)).toBe('0');
  const archived = await books.get<HoldingListPage>('/holdings?status=ARCHIVED');
  expect([archived.items.length, netOfList(archived.items).toFixed()]).toEqual([4, '8000']);
  expect((await books.detail(portfolio)).value.native).toBe('16000');
  expect((await books.get<InvestmentsSummary>('/investments')).hasInvestments).toBe(false);
  await accepted(books.undo(archiving));
  expect(await agreedNetWorth(books)).toBe('8000');

  for (const first of [portfolio, cash]) {
    await archive(portfolio);
    await restore(first);
    expect(await agreedNetWorth(books)).toBe('8000');
  }
});

it('leaves in the archive what was there before its wrapper', async () => {
  const earlier = await archive(pension);
  expect(await agreedNetWorth(books)).toBe('6000');
  await archive(portfolio);
  // Alone on the books, the pension would count in full.
  await expectRefusal(books.undo(earlier), 'superseded', 'Undo the later one first');
  await restore(fund);
  expect(await agreedNetWorth(books)).toBe('6000');
  await restore(pension);
  expect(await agreedNetWorth(books)).toBe('8000');
});
