import { randomUUID } from 'node:crypto';
import { addDays } from '@orvelle/wealth/calendar.ts';
import { RECORD_ACTIONS } from '@orvelle/wealth/vocab/holding-writes.ts';
import type { NetWorthSeries } from '@orvelle/wealth/wire/dashboard.ts';
import type { HoldingListPage } from '@orvelle/wealth/wire/holdings.ts';
import type { InvestmentsSummary } from '@orvelle/wealth/wire/investments.ts';
import { expect, it } from 'vitest';
import {
  accepted,
  netOfAllocation,
  netOfList,
  type Pick,
  pickerFor,
  TODAY,
  withEmptyBooks,
} from './test-books.ts';

const books = withEmptyBooks();

const STEPS = 60;
const CURRENCIES = ['USD', 'USD', 'USD', 'EUR', 'JPY', 'KWD', 'VND'];
const AMOUNTS = ['0.01', '1', '33.33', '101', '500', '1000', '12345.67'];
const QUANTITIES = ['0.5', '1', '3', '10'];
const OPENINGS = [
  { type: 'checking-account', value: '1000' },
  { type: 'savings-account', value: '101', expectedAnnualReturn: '2.5', reinvests: true },
  { type: 'personal-loan', value: '1000' },
  { type: 'uk-workplace-pension', value: '500' },
  { type: 'equity-etf', quantity: '10', attributes: { ticker: 'WRLD' } },
  { type: 'fine-wine', quantity: '3', value: '1000' },
  { type: 'car' },
  { type: 'private-company-shares', value: '1000' },
];

type Write = [method: 'post' | 'patch', path: string, body: object];

/** A random write. It need not make sense: the service must refuse what makes none. */
function anyWrite(pick: Pick, ids: string[], receipts: string[], today: string): Write {
  const open = (): Write => ['post', '/holdings', { ...pick(OPENINGS), currency: pick(CURRENCIES) }];
  if (ids.length < 4) return open();
  const path = `/holdings/${pick(ids)}`;
  const move = {
    amount: pick(AMOUNTS),
    quantity: pick(QUANTITIES),
    remainingValue: pick(AMOUNTS),
    date: addDays(today, -pick([0, 0, 1, 4, 20, 400])),
  };
  const event = (): Write => ['post', `${path}/events`, { ...move, action: pick(RECORD_ACTIONS) }];
  const balance = { ...move, action: 'valuation', flowsSince: pick([undefined, 'none']) };
  const proceeds = pick([
    { to: 'none' },
    { to: 'new', name: 'Cash' },
    { to: 'existing', holdingId: pick(ids) },
  ]);
  const currency = { currency: pick(CURRENCIES), treatment: pick(['CONVERT', 'SAME_FIGURE']), rate: '1.085' };
  const correction = pick([
    { quantity: pick(QUANTITIES) },
    { costBasis: pick(AMOUNTS) },
    { expectedAnnualReturn: pick(['4', null]) },
    { attributes: { ticker: pick(['BTC', 'HALT', null]) } },
    { type: pick(['savings-account', 'uk-sipp', 'car', 'fine-wine']) },
    { securedBy: pick(ids) },
  ]);
  return pick<Write>([
    open(),
    event(),
    event(),
    event(),
    event(),
    event(),
    ['post', `${path}/events`, balance],
    ['post', `${path}/sell`, { ...move, quantity: pick([move.quantity, null]), proceeds }],
    ['post', `${path}/currency`, currency],
    ['post', `${path}/${pick(['archive', 'restore', 'restore'])}`, {}],
    ['patch', path, correction],
    ['patch', path, { yourShare: pick(['0', '33.333', '50', '100']) }],
    ['patch', path, { parent: pick([...ids, null]) }],
    ['post', `/undo/${pick(receipts)}`, {}],
  ]);
}

async function readEverything(today: string) {
  const [portfolio, active, archived, series, investments, ...others] = await Promise.all([
    books.portfolio(),
    books.get<HoldingListPage>('/holdings?status=ACTIVE'),
    books.get<HoldingListPage>('/holdings?status=ARCHIVED'),
    books.get<NetWorthSeries>(`/series?from=1970-01-01&to=${today}&step=7`),
    books.get<InvestmentsSummary>('/investments'),
    books.get('/incomplete'),
    books.get('/recent'),
  ]);
  const items = [...active.items, ...archived.items];
  const details = await Promise.all(items.map(({ id }) => books.detail(id)));
  const reads = { portfolio, active, items, details, series, investments, others };
  // `restating` passes by itself after a few seconds, so two equal reads may differ in it.
  return JSON.parse(
    JSON.stringify(reads, (key, value) => (key === 'restating' ? null : value)),
  ) as typeof reads;
}

type Reads = Awaited<ReturnType<typeof readEverything>>;

function expectAgreement({ portfolio, active, items, details, series, investments }: Reads) {
  const { netWorth, bySuperclass, bySuperclassLookthrough, growth } = portfolio;
  for (const total of [netOfList(active.items), netOfAllocation(bySuperclass)])
    expect(total.toFixed()).toBe(netWorth.base ?? '0');
  // The two may differ by a cent, since a wrapper's value is rounded and the parts of its contents are not.
  expect(
    netOfAllocation(bySuperclassLookthrough)
      .minus(netWorth.base ?? 0)
      .abs()
      .toNumber(),
  ).toBeLessThanOrEqual(0.01);
  if (series.points.length > 0) expect(series.points.at(-1)?.netWorth).toBe(netWorth.base);
  if (growth.at(-1)?.from) expect(growth.at(-1)?.from).toBe(series.points[0]?.netWorth);
  for (const { superclass, valueBase } of investments.bySection)
    expect(valueBase).toBe(bySuperclass[superclass]?.base);

  for (const [index, { value, quantity, valueHistory, status, children }] of details.entries()) {
    expect({ value, quantity }).toEqual({ value: items[index]?.value, quantity: items[index]?.quantity });
    if (children.length > 0 || details.some(({ parent }) => parent?.id === items[index]?.id)) continue;
    if (status === 'ACTIVE' && value.native) expect(valueHistory.at(-1)?.value).toBe(value.native);
    const figures = [quantity, ...valueHistory.map((reading) => reading.value)];
    if (items[index]?.type.superclass !== 'CASH')
      expect(figures.filter((figure) => figure?.startsWith('-'))).toEqual([]);
  }
}

it.each([1, 2, 9])('keeps every read in agreement through random writes, seed %i', async (seed) => {
  const pick = pickerFor(seed);
  const receipts: string[] = [];
  let today = TODAY;
  let before = await readEverything(today);

  for (let step = 1; step <= STEPS; step++) {
    const ids = before.items.map(({ id }) => id);
    const [method, path, fields] = anyWrite(pick, ids, receipts, today);
    const body = { ...fields, idempotencyKey: randomUUID() };
    const send = () => books.client[method]<{ receiptId: string }>(`/wealth${path}`, body);
    const told = `step ${step}: ${path} ${JSON.stringify(fields)}`;
    const answer = await send();
    expect(answer.status, told).toBeLessThan(500);
    if (answer.status !== 200) continue;

    const after = await readEverything(today);
    expect(() => expectAgreement(after), told).not.toThrow();
    expect((await send()).body, told).toEqual(answer.body);
    if (!path.startsWith('/undo') && pick([true, false, false])) {
      await accepted(books.undo(answer.body));
      expect(await readEverything(today), told).toEqual(before);
      continue;
    }
    receipts.push(answer.body.receiptId);
    // Steps of four days never end just 30 days after a write, when its undo would lapse between two reads.
    today = addDays(today, pick([0, 0, 4]));
    books.goTo(today);
    before = await readEverything(today);
  }
});
