import type { RecentAnswer } from '@orvelle/wealth/wire/dashboard.ts';
import type { InvestmentsSummary } from '@orvelle/wealth/wire/investments.ts';
import { describe, expect, it } from 'vitest';
import { mintSession } from '../tools/test-tools.ts';
import { accepted, agreedNetWorth, withEmptyBooks } from './test-books.ts';

const books = withEmptyBooks();

async function shared(type: string, fields: object, yourShare: string, parent: string | null = null) {
  const id = await books.add(type, fields);
  for (const change of [{ yourShare }, { parent }]) await accepted(books.patch(id, change));
  return id;
}
const worthNow = async (id: string) => (await books.detail(id)).value.native;
const received = async () => (await books.get<InvestmentsSummary>('/investments')).income.total;

describe('what a sale brings into an account', () => {
  // A quarter of the flat is half a cent more than the 78,125.12 that the dialog offers for it.
  it.each([
    ['25', '25', '78125.12', '313500.5', ['78375.125', '78375.125']],
    ['25', '100', '78125.12', '79125.12', ['79125.125', '79125.12']],
    ['25', '40', '78125.12', '196312.81', ['78525.125', '78525.124']],
    ['60', '40', '187500.3', '313500.5', ['187900.3', '125400.2']],
    ['33.333', '33.333', '100000', '301003', ['104499.121665', '100333.32999']],
    ['100', '40', '300', '1300', ['312900.5', '520']],
    ['0', '40', '700', '1700', ['400', '680']],
  ])(
    'with %s percent of a flat and %s percent of the account, for %s: %s',
    async (flat, account, amount, balance, netWorth) => {
      const sold = await shared('primary-residence', { value: '312500.50' }, flat);
      const holdingId = await shared('savings-account', { value: '1000' }, account);
      const before = await agreedNetWorth(books);
      const sale = await accepted(books.sell(sold, { amount, proceeds: { to: 'existing', holdingId } }));
      expect(await worthNow(holdingId)).toBe(balance);
      expect([before, await agreedNetWorth(books)]).toEqual(netWorth);
      await accepted(books.undo(sale));
      expect(await agreedNetWorth(books)).toBe(before);
    },
  );

  it.each([
    ['inside the same company', true, '500000'],
    ['outside of it', false, '250000'],
  ])(
    'counts the share of the company that holds the flat, with the account %s',
    async (_, isInside, landed) => {
      const company = await shared('uk-sipp', {}, '50');
      const flat = await shared('primary-residence', { value: '500000' }, '80', company);
      const holdingId = await shared('savings-account', { value: '0' }, '80', isInside ? company : null);
      const before = await agreedNetWorth(books);
      await accepted(books.sell(flat, { amount: '200000', proceeds: { to: 'existing', holdingId } }));
      expect(await worthNow(holdingId)).toBe(landed);
      expect(await agreedNetWorth(books)).toBe(before);
    },
  );

  it('takes both figures of a part sale for the reader’s part', async () => {
    const wine = await shared('fine-wine', { quantity: '12', value: '9000' }, '25');
    const holdingId = await shared('savings-account', { value: '0' }, '25');
    const part = { quantity: '4', amount: '800', remainingValue: '1450.10' };
    await accepted(books.sell(wine, { ...part, proceeds: { to: 'existing', holdingId } }));
    expect([await worthNow(wine), await worthNow(holdingId)]).toEqual(['5800.4', '3200']);
    expect(await agreedNetWorth(books)).toBe('2250.1');
  });

  it('is told for the reader’s part in the record dialog, and for all owners by the assistant', async () => {
    const sale = { action: 'sell', quantity: '4' };
    const gains = [];
    const bought = { name: 'Wine', quantity: '12', value: '9000' };
    for (const isTool of [false, true]) {
      const wine = await shared('fine-wine', bought, '25');
      await accepted(books.patch(wine, { costBasis: '6000' }));
      if (isTool) {
        const tools = await mintSession(books.client);
        const whole = { ...sale, amount: '3200', remaining_value: '5800' };
        await tools.write('wealth_record', { holding_id: wine, ...whole });
      } else await accepted(books.record(wine, { ...sale, unitPrice: '200', remainingValue: '1450' }));
      gains.push([await worthNow(wine), (await books.detail(wine)).lots.realisedGain.known]);
    }
    expect(gains).toEqual(Array(2).fill(['5800', '1200']));
  });

  it('takes the reader’s part of the whole money that the assistant states', async () => {
    const tools = await mintSession(books.client);
    const named = (name: string, value: string, yourShare: string) =>
      shared('savings-account', { name, value }, yourShare);
    await shared('primary-residence', { name: 'Flat', value: '300000.01' }, '50');
    const joint = await named('Joint', '0', '50');
    const own = await named('Own', '0', '100');
    const sell = (holding: string, sale: object) =>
      tools.write('wealth_record', { holding, action: 'sell', ...sale });
    await sell('Flat', { amount: 300000.01, proceeds_to: 'Joint' });
    expect(await worthNow(joint)).toBe('300000.01');
    await sell('Joint', { amount: 100000.01, proceeds_to: 'Own' });
    expect([await worthNow(joint), await worthNow(own)]).toEqual(['200000', '50000']);
    await sell('Joint', { amount: 200000, proceeds_to: 'Own' });
    expect(await worthNow(own)).toBe('150000');
    expect(await agreedNetWorth(books)).toBe('150000');
  });
});

describe('what a part-owned holding pays', () => {
  it.each([
    ['a flat', 'buy-to-let-residential', '50', false, '300000'],
    ['savings that keep it', 'savings-account', '40', true, '301550'],
    ['savings of somebody else', 'savings-account', '0', true, '300620'],
  ])(
    'reads as it was received, and raises the whole balance: %s',
    async (_, type, yourShare, reinvests, value) => {
      const id = await shared(type, { value: '300000', reinvests }, yourShare);
      await accepted(books.record(id, { action: 'income', amount: '620' }));
      expect(await books.detail(id)).toMatchObject({
        value: { native: value },
        facts: { income12m: { events: 1, total: '620' } },
      });
      const [onPage] = (await books.detail(id)).recentActivity;
      const [onDashboard] = (await books.get<RecentAnswer>('/recent')).items;
      expect(onDashboard?.amount?.native).toBe(onPage?.quantityDelta ?? onPage?.totalAmount);
      expect(await received()).toBe(yourShare === '0' ? '0' : '620');
      await agreedNetWorth(books);
    },
  );

  it.each([
    ['of which half is theirs', '50', 'USD', '30.03'],
    ['kept in another currency by now', '100', 'EUR', '65.16'],
  ])(
    'comes to the same sum on its page and in Investments: six payments %s',
    async (_, yourShare, currency, sum) => {
      const id = await shared('savings-account', { value: '1000', currency }, yourShare);
      for (let payment = 1; payment <= 6; payment++)
        await accepted(books.record(id, { action: 'interest', amount: '10.01' }));
      const toDollars = { currency: 'USD', treatment: 'CONVERT', rate: '1.085' };
      if (currency !== 'USD') await accepted(books.post(`/holdings/${id}/currency`, toDollars));
      expect([(await books.detail(id)).facts.income12m.total, await received()]).toEqual([sum, sum]);
    },
  );

  it('stays as it was received when their share changes', async () => {
    const flat = await shared('buy-to-let-residential', { value: '400000' }, '50');
    await accepted(books.record(flat, { action: 'income', amount: '600' }));
    for (const yourShare of ['100', '25']) {
      await accepted(books.patch(flat, { yourShare }));
      expect([(await books.detail(flat)).facts.income12m.total, await received()]).toEqual(['600', '600']);
    }
  });

  it('counts through its wrapper, also for a day before that was on the books', async () => {
    const company = await shared('uk-sipp', {}, '50');
    const flat = await shared('buy-to-let-residential', { value: '400000' }, '50', company);
    for (const date of ['today', '2026-02-03'])
      await accepted(books.record(flat, { action: 'income', amount: '310', date }));
    expect(await received()).toBe('620');
    await accepted(books.patch(flat, { paysAmount: '310', paysEvery: 'month' }));
    expect((await books.portfolio()).passiveIncome).toEqual({ perMonth: '310' });
  });
});
