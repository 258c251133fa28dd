import type { SpendingCategory, SpendingOverview, TransactionPage } from '@orvelle/wealth/wire/spending.ts';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { CURRENT, SAVINGS } from '../banks/seed-banks.ts';
import { HOUSEHOLD_ID } from '../people.ts';
import { type Service, startService } from '../service.ts';
import { signIn, type TestClient } from '../test-client.ts';
import { mintSession, type TestSession } from '../tools/test-tools.ts';
import { accepted, TODAY } from '../wealth/test-books.ts';
import { type Booking, openSpendingStore } from './spending-store.ts';

type Line = [day: string, payee: string, amount: string, currency: string, rest?: Partial<Booking>];

const GROCERIES = { kind: 'groceries' } as const;
const OWN_MOVE = { kind: 'moves', ownMove: true } as const;

// Kept in dollars, to which these currencies are pegged, so that every figure below is worked by hand.
const STATEMENTS: Record<string, Line[]> = {
  [CURRENT.id]: [
    ['2024-01-31', 'Baker', '-10', 'USD', GROCERIES],
    ['2024-02-01', 'Baker', '-0.1', 'USD', GROCERIES],
    ['2024-02-01', 'Baker', '-0.2', 'USD', GROCERIES],
    ['2024-02-10', 'Souk', '-100', 'AED', GROCERIES], // 27.2294
    ['2024-02-11', 'Taxi', '-1.005', 'BHD'], // 2.67286785
    ['2024-02-12', 'Tram', '-10.04', 'HKD'], // 1.28512 each: 2.58 as the rows show it, 2.57 if added first
    ['2024-02-12', 'Tram', '-10.04', 'HKD'],
    ['2024-02-13', 'Tram', '-0.02', 'HKD'], // 0.00256
    ['2024-02-14', 'Souk', '15.5', 'USD', { kind: 'refunds' }],
    ['2024-02-15', 'To savings', '-400', 'USD', OWN_MOVE],
    ['2024-02-16', 'Gifts', '-850000', 'VND'],
    ['2024-02-29', 'Landlord', '-1234.56', 'USD', { kind: 'home', status: 'PENDING' }],
    ['2024-03-01', 'Baker', '-99', 'USD', GROCERIES],
  ],
  [SAVINGS.id]: [
    ['2024-02-15', 'From current account', '400', 'USD', OWN_MOVE],
    ['2024-02-20', 'Interest', '0.07', 'USD', { kind: 'interest' }],
  ],
};

const FEBRUARY = 'granularity=month&anchor=2024-02-01';

const booking = ([day, name, amount, currency, rest]: Line, index: number): Booking => ({
  ...{ day, amount, currency, reference: String(index), status: 'BOOKED', ownMove: false, kind: null },
  ...{ merchant: { id: name, name }, counterpartyName: name, description: null, ...rest },
});

let service: Service;
let nora: TestClient;
let tools: TestSession;

beforeAll(async () => {
  service = await startService({ now: TODAY });
  // The service keeps the transactions it has read, so the seeded ones are replaced before its first read.
  const store = openSpendingStore(service.database);
  for (const [accountId, lines] of Object.entries(STATEMENTS)) {
    store.removeTransactions(HOUSEHOLD_ID, accountId);
    store.addTransactions(HOUSEHOLD_ID, accountId, lines.map(booking));
  }
  nora = await signIn(service, 'nora');
  tools = await mintSession(nora);
  await accepted(nora.patch('/wealth/settings', { org: { baseCurrency: 'USD' } }));
});
afterAll(() => service.close());

const get = <Body>(path: string) => accepted(nora.get<Body>(`/wealth/spending/${path}`));
const overview = (query: string) => get<SpendingOverview>(`overview?${query}`);

it.each([
  // The query, then money out and in, the net, money out of the period before, and rows without a rate.
  [FEBRUARY, '1267.34', '15.57', '-1251.77', '10', 1],
  [`${FEBRUARY}&accounts=${SAVINGS.id}`, '0', '0.07', '0.07', '0', 0],
  ['granularity=month&anchor=2024-03-31', '99', '0', '-99', '1267.34', 0],
  ['granularity=week&anchor=2024-02-11', '29.9', '0', '-29.9', '10.3', 0],
  ['granularity=week&anchor=2024-02-12', '2.58', '15.5', '12.92', '29.9', 1],
  ['granularity=year&anchor=2024-01-01', '1376.34', '15.57', '-1360.77', '0', 1],
  ['granularity=custom&from=2024-03-01&to=2024-03-01', '99', '0', '-99', '1234.56', 0],
  ['granularity=custom&from=2024-02-13&to=2024-02-13', '0', '0', '0', '2.58', 0],
])('adds up %s', async (query, moneyOut, moneyIn, net, previousMoneyOut, unconvertedCount) => {
  expect(await overview(query)).toMatchObject({ moneyOut, moneyIn, net, previousMoneyOut, unconvertedCount });
});

it('ranks by the base amount, and sets no refund against its merchant', async () => {
  const { topMerchants, biggestPayments } = await overview(FEBRUARY);
  expect(topMerchants.map((row) => `${row.merchant.name} ${row.amount} in ${row.transactionCount}`)).toEqual([
    'Landlord 1234.56 in 1',
    'Souk 27.23 in 1',
    'Taxi 2.67 in 1',
    'Tram 2.58 in 3',
    'Baker 0.3 in 2',
  ]);
  expect(biggestPayments.map(({ amount }) => amount.base?.amount).join(' ')).toBe(
    '-1234.56 -27.23 -2.67 -1.29 -1.29',
  );
});

it('moves a filed amount between categories everywhere, and no total but by filing to or from transfers', async () => {
  const before = await overview(FEBRUARY);
  async function byCategory() {
    const { groups } = await tools.call<{ groups: { label: string; spent: string }[] }>('wealth_spending', {
      anchor: '2024-02-01',
    });
    return groups.map(({ label, spent }) => `${label} ${spent}`);
  }
  const file = (line: number, category: string, always = false) =>
    tools.write('wealth_categorize', { transaction_ids: [`${CURRENT.id}-${line}`], category, always });

  expect(await byCategory()).toEqual(['Home 1234.56', 'Groceries 27.53', 'Uncategorized 5.25']);
  await file(4, 'Transport');
  await file(1, 'Eating out', true);
  await file(11, 'Travel');
  expect(await byCategory()).toEqual([
    'Travel 1234.56',
    'Groceries 27.23',
    'Transport 2.67',
    'Uncategorized 2.58',
    'Eating out 0.3',
  ]);

  const { categories } = await get<{ categories: SpendingCategory[] }>('categories');
  const eating = categories.find(({ name }) => name === 'Eating out')!;
  const listed = await get<TransactionPage>(`transactions?category=${eating.id}`);
  expect([eating.transactionCount, listed.total]).toEqual([4, 4]);
  expect(await overview(FEBRUARY)).toEqual({ ...before, biggestPayments: expect.anything() });

  await file(11, 'Own accounts');
  expect(await overview(FEBRUARY)).toMatchObject({ moneyOut: '32.78', moneyIn: before.moneyIn });
  await file(11, 'Home');
  expect(await overview(FEBRUARY)).toMatchObject({ moneyOut: before.moneyOut });

  // The bank took line 9 for a move between own accounts.
  await file(9, 'Home');
  expect(await overview(FEBRUARY)).toMatchObject({ moneyOut: '1667.34', moneyIn: before.moneyIn });
  await file(9, 'Own accounts');
  const idOf = (wanted: string) => categories.find(({ name }) => name === wanted)!.id;
  await accepted(
    nora.post(`/wealth/spending/categories/${idOf('Own accounts')}/merge`, { intoId: idOf('Home') }),
  );
  expect(await overview(FEBRUARY)).toMatchObject({ moneyOut: before.moneyOut, moneyIn: before.moneyIn });
});

it('moves a payment that the bank books on another day than it had announced', async () => {
  const booked: Line = ['2024-02-03', 'Landlord', '-1234.56', 'USD', { kind: 'home' }];
  openSpendingStore(service.database).addTransactions(HOUSEHOLD_ID, CURRENT.id, [booking(booked, 11)]);
  // After a write, the service reads its transactions again.
  await accepted(nora.patch(`/wealth/spending/transactions/${CURRENT.id}-11`, { note: 'Rent' }));
  const { rows } = await get<TransactionPage>('transactions?to=2024-02-10');
  expect(rows.map(({ bookingDate }) => bookingDate.slice(5))).toEqual([
    '02-10',
    '02-03',
    '02-01',
    '02-01',
    '01-31',
  ]);
});

it('still counts cash as spent in books from when it was filed as a transfer', () => {
  const { database } = service;
  const flows = () =>
    openSpendingStore(database)
      .categories(HOUSEHOLD_ID)
      .map(({ name, countsAs }) => `${name}: ${countsAs}`);
  const before = flows();
  database.sqlite.exec(`UPDATE spending_category SET facts = json_set(facts, '$.countsAs', 'TRANSFER')
    WHERE facts ->> 'name' = 'Cash'`);
  expect(flows()).toEqual(before);
  expect(before).toContain('Cash: SPEND');
});
