import type { RecentAnswer } from '@orvelle/wealth/wire/dashboard.ts';
import { describe, expect, it } from 'vitest';
import { accepted, expectRefusal, withEmptyBooks } from './test-books.ts';

const books = withEmptyBooks();
const deposit = { action: 'deposit', amount: '100' };

describe('a sale', () => {
  it('puts the money away and takes the holding off the books, all under one receipt', async () => {
    const cash = await books.add('checking-account', { value: '50' });
    const house = await books.add('primary-residence', { value: '400000' });
    await accepted(books.patch(house, { costBasis: '300k' }));
    await accepted(books.patch(house, { yourShare: '50' }));
    const proceeds = { to: 'existing', holdingId: cash };
    const sale = await accepted(books.sell(house, { amount: '210k', quantity: '1', proceeds }));

    expect(sale.cash).toEqual({ id: cash });
    expect(await books.netWorth()).toBe('210050');
    expect(await books.detail(house)).toMatchObject({
      status: 'ARCHIVED',
      sold: true,
      costBasis: { total: '300000' },
      saleReceiptId: sale.receiptId,
      lots: { realisedGain: { known: '120000', unknownCount: 0 } },
    });
    const { receipts } = await books.get<RecentAnswer>('/recent?limit=1');
    expect(receipts).toEqual([{ id: sale.receiptId, activityCount: 3, undoable: true }]);
    await expectRefusal(books.post(`/holdings/${house}/restore`), 'conflict', 'Undo the sale');
    await expectRefusal(books.sell(house, { amount: '1' }), 'conflict');

    await accepted(books.undo(sale));
    expect(await books.netWorth()).toBe('200050');
    await expectRefusal(books.undo(sale), 'conflict', 'already undone');
  });

  it('opens an account for the money, which goes again with the undo', async () => {
    const wine = await books.add('fine-wine', { quantity: '20', value: '2000' });
    const part = {
      amount: '600',
      quantity: '5',
      date: 'yesterday',
      proceeds: { to: 'new', name: 'Proceeds' },
    };
    await expectRefusal(books.sell(wine, part), 'validation', 'Nothing prices');
    const sale = await accepted(books.sell(wine, { ...part, remainingValue: '1700' }));
    expect(await books.portfolio()).toMatchObject({ netWorth: { base: '2300' }, counts: { holdings: 2 } });
    expect((await books.detail(wine)).lots.realisedGain).toEqual({ known: '0', unknownCount: 1 });
    await accepted(books.undo(sale));
    expect(await books.portfolio()).toMatchObject({ netWorth: { base: '2000' }, counts: { holdings: 1 } });
  });

  it('can lie before the day on which the holding was written down', async () => {
    const car = await books.add('car', { value: '9000' });
    await accepted(
      books.sell(car, { amount: '8000', date: 'March 2024', proceeds: { to: 'new', name: 'Cash' } }),
    );
    expect(await books.portfolio()).toMatchObject({ netWorth: { base: '8000' }, counts: { holdings: 1 } });
  });

  it('realises gains on the whole holding, through whichever dialog a part of it goes', async () => {
    const wine = await books.add('fine-wine', { quantity: '10', value: '1000' });
    for (const change of [{ costBasis: '600' }, { yourShare: '50' }])
      await accepted(books.patch(wine, change));
    await accepted(
      books.record(wine, { action: 'sell', quantity: '2', amount: '100', remainingValue: '400' }),
    );
    await accepted(books.sell(wine, { quantity: '2', amount: '100', remainingValue: '300' }));
    expect(await books.detail(wine)).toMatchObject({
      value: { native: '600' },
      lots: { realisedGain: { known: '160' } },
    });
  });

  it('for nothing and a write-off realise the same loss', async () => {
    const leave = [
      (id: string) => books.sell(id, { amount: '0' }),
      (id: string) => books.record(id, { action: 'write_off' }),
    ];
    for (const go of leave) {
      const option = await books.add('listed-option', { quantity: '5', value: '300' });
      await accepted(books.patch(option, { costBasis: '700' }));
      await accepted(go(option));
      expect((await books.detail(option)).lots.realisedGain).toEqual({ known: '-700', unknownCount: 0 });
    }
  });

  it('writes nothing when the money cannot land', async () => {
    const euros = await books.add('checking-account', { value: '0', currency: 'EUR' });
    const car = await books.add('car', { value: '9000' });
    const sale = books.sell(car, { amount: '1', proceeds: { to: 'existing', holdingId: euros } });
    await expectRefusal(sale, 'validation', 'kept in EUR');
    expect(await books.netWorth()).toBe('9000');
  });
});

describe('an undo', () => {
  it('waits until what was built on its change is undone', async () => {
    const cash = await books.add('checking-account', { value: '0' });
    const car = await books.add('car', { value: '9000' });
    const sale = await accepted(
      books.sell(car, { amount: '8000', proceeds: { to: 'existing', holdingId: cash } }),
    );
    const spent = await accepted(books.record(cash, { action: 'withdraw', amount: '7000' }));
    await expectRefusal(books.undo(sale), 'superseded');
    await accepted(books.undo(spent));
    await accepted(books.undo(sale));
    expect(await books.netWorth()).toBe('9000');
  });

  it('passes later changes that have nothing to do with it', async () => {
    const cash = await books.add('checking-account', { value: '10' });
    const receipt = await accepted(books.record(cash, deposit));
    for (const change of [{ name: 'Renamed' }, { yourShare: '50' }, { account: 'Bank' }])
      await accepted(books.patch(cash, change));
    await accepted(books.undo(receipt));
    expect(await books.detail(cash)).toMatchObject({ name: 'Renamed', value: { native: '10' } });
  });

  it.each([{ name: 'Estate car' }, { costBasis: '9000' }])(
    'does not remove a holding together with the %j typed since',
    async (change) => {
      const opening = await accepted(books.post('/holdings', { type: 'car', name: 'Car', value: '1' }));
      await accepted(books.patch(String(opening.holdingId), change));
      await expectRefusal(books.undo(opening), 'superseded');
    },
  );

  it('does not remove a holding that another points at', async () => {
    const opening = await accepted(books.post('/holdings', { type: 'car', name: 'Car', value: '1' }));
    const loan = await books.add('auto-loan', { value: '1' });
    await accepted(books.patch(loan, { securedBy: opening.holdingId }));
    await expectRefusal(books.undo(opening), 'superseded');
  });

  it('does not put a holding back into what is inside it by now', async () => {
    const outer = await books.add('hsa', { value: '1' });
    const middle = await books.add('hsa', { value: '2' });
    await accepted(books.patch(middle, { parent: outer }));
    const takenOut = await accepted(books.patch(middle, { parent: null }));
    await accepted(books.patch(outer, { parent: middle }));
    await expectRefusal(books.undo(takenOut), 'superseded');
  });

  it('is offered for 30 days', async () => {
    const hsa = await books.add('hsa', { value: '1' });
    const car = await books.add('car', { value: '9000' });
    const receipt = await accepted(books.record(hsa, { ...deposit, date: '2024-03-01' }));
    const sale = await accepted(books.sell(car, { amount: '8000' }));
    async function offered() {
      const [deposited] = (await books.detail(hsa)).recentActivity.slice(-1);
      const { receipts } = await books.get<RecentAnswer>('/recent?limit=1');
      return [receipts?.[0]?.undoable, deposited?.receiptId, (await books.detail(car)).saleReceiptId];
    }
    books.goTo('2026-07-14');
    expect(await offered()).toEqual([true, receipt.receiptId, sale.receiptId]);
    books.goTo('2026-07-16');
    expect(await offered()).toEqual([false, null, null]);
    await expectRefusal(books.undo(receipt), 'conflict', '30 days');
  });
});

it('writes once for one key, and keeps the key of a refused write free', async () => {
  const cash = await books.add('checking-account', { value: '0' });
  const keyed = { ...deposit, idempotencyKey: 'once' };
  await expectRefusal(books.record(cash, { ...keyed, amount: 'lots' }), 'validation');
  const [first, second] = await Promise.all(
    [books.record(cash, keyed), books.record(cash, keyed)].map(accepted),
  );
  expect(second).toEqual(first);
  expect(await books.netWorth()).toBe('100');

  const undo = () => accepted(books.post(`/undo/${first!.receiptId}`, { idempotencyKey: 'back' }));
  expect(await undo()).toEqual(await undo());
  await accepted(books.record(cash, keyed));
  expect(await books.netWorth()).toBe('0');
});
