import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { dec } from '@orvelle/wealth/decimal.ts';
import type { IncompleteAnswer, NetWorthSeries } from '@orvelle/wealth/wire/dashboard.ts';
import type { HoldingListItem, HoldingListPage } from '@orvelle/wealth/wire/holdings.ts';
import { expect, it, onTestFinished, vi } from 'vitest';
import { FIRM_ID, HOUSEHOLD_ID, type PersonId } from '../people.ts';
import { type ServiceOptions, startService } from '../service.ts';
import { signIn } from '../test-client.ts';
import { accepted, booksOf, expectRefusal, netOfList, TODAY } from './test-books.ts';

type Books = ReturnType<typeof booksOf>;

async function start(options: ServiceOptions = {}) {
  const service = await startService({ now: TODAY, ...options });
  onTestFinished(() => service.close());
  return { ...service, as: async (person: PersonId) => booksOf(await signIn(service, person)) };
}

async function allHoldings(books: Books, cursor = ''): Promise<HoldingListItem[]> {
  const { items, nextCursor } = await books.get<HoldingListPage>(
    `/holdings?status=ACTIVE&limit=500${cursor}`,
  );
  return nextCursor ? [...items, ...(await allHoldings(books, `&cursor=${nextCursor}`))] : items;
}

it.each([
  ['nora', HOUSEHOLD_ID, 16],
  ['maja', FIRM_ID, 6],
  ['vera', 'workspace-vera', 1200],
] as const)(
  'shows %s one net worth in the portfolio, the list and the series',
  async (person, workspace, count) => {
    const books = await (await start({ largeBookSize: person === 'vera' ? count : 0 })).as(person);
    await books.client.switchTo(workspace);
    const { netWorth, growth, counts } = await books.portfolio();
    const items = await allHoldings(books);
    const { points } = await books.get<NetWorthSeries>(`/series?from=2026-03-15&to=${TODAY}&step=7`);

    expect([counts.holdings, new Set(items.map(({ id }) => id)).size]).toEqual([count, count]);
    expect(netOfList(items).toFixed()).toBe(netWorth.base);
    expect(points.at(-1)).toEqual({ date: TODAY, netWorth: netWorth.base });
    if (person !== 'maja') expect(growth[1]).toMatchObject({ range: '3M', from: points[0]?.netWorth });
  },
);

it('lists a wrapper as counted through what is inside, unless only a part of it is held', async () => {
  const nora = await (await start()).as('nora');
  const uncounted = async () =>
    (await allHoldings(nora)).filter((item) => !item.contributes).map(({ id }) => id);
  expect(await uncounted()).toEqual(['pension']);

  await nora.client.patch('/wealth/holdings/pension', { idempotencyKey: 'half', yourShare: '50' });
  expect(await uncounted()).toEqual(['pension-equities', 'pension-bonds']);
});

it.each(['2027-03-31', '2028-02-29'])('seeds the same household, in every state, on %s', async (now) => {
  const [nora, again] = [await (await start({ now })).as('nora'), await (await start({ now })).as('nora')];
  expect(await again.portfolio()).toEqual(await nora.portfolio());
  expect(await nora.portfolio()).toMatchObject({
    baseCurrency: 'EUR',
    changeSuspended: false,
    restating: false,
  });
  const { items, accounts } = await nora.get<IncompleteAnswer>('/incomplete');
  expect(items.map(({ reason }) => reason)).toEqual(['NOT_ON_STATEMENT', 'OVERDUE', 'DUE', 'AWAITING_RATE']);
  expect(accounts).toMatchObject([{ account: 'Hafenbank', holdings: 1 }]);
  expect(await nora.get('/search?q=oland')).toMatchObject({ results: [{ id: 'cabin' }] });
  await accepted(nora.undo({ receiptId: (await nora.detail('motorcycle')).saleReceiptId }));
});

it('lets a viewer read, an editor write and only the owner set up', async () => {
  const service = await start();
  const [maja, jonas] = [await service.as('maja'), await service.as('jonas')];
  const versions = () => accepted(maja.client.get(`/live/version?organizationId=${HOUSEHOLD_ID}`));
  const [before, versionsBefore] = [await maja.portfolio(), await versions()];
  const toDollars = { org: { baseCurrency: 'USD' } };
  for (const write of [
    maja.post('/holdings', { type: 'car', name: 'Car' }),
    maja.patch('car', { value: '1' }),
    maja.record('savings', { action: 'deposit', amount: '1' }),
    maja.sell('car', { amount: '1' }),
    ...['confirm', 'archive', 'restore'].map((verb) => maja.post(`/holdings/car/${verb}`)),
    maja.post('/holdings/car/currency', { currency: 'USD', treatment: 'SAME_FIGURE' }),
    maja.undo({ receiptId: (await maja.detail('motorcycle')).saleReceiptId }),
    maja.client.post('/wealth/types', { label: 'Hive', superclass: 'CASH' }),
    maja.client.post('/wealth/parties', { kind: 'PERSON', label: 'Elin' }),
    maja.client.patch('/wealth/settings', toDollars),
    jonas.client.patch('/wealth/settings', toDollars),
  ])
    await expectRefusal(write, 'forbidden');
  expect([await maja.portfolio(), await versions()]).toEqual([before, versionsBefore]);

  await accepted(jonas.patch('car', { value: '20000' }));
  expect(await maja.netWorth()).toBe(dec(before.netWorth.base!).minus(1500).toFixed());
  expect(await versions()).not.toEqual(versionsBefore);
  expect(await accepted(maja.client.patch('/wealth/settings', { user: { birthYear: 1980 } }))).toMatchObject({
    org: { organizationId: HOUSEHOLD_ID, baseCurrency: 'EUR' },
    user: { birthYear: 1980 },
    workspace: { isPersonal: false, role: 'member' },
  });
  expect(await jonas.get('/settings')).toMatchObject({ user: { birthYear: null } });
});

it('keeps holdings, receipts and keys to their workspace', async () => {
  const service = await start();
  const [nora, emil] = [await service.as('nora'), await service.as('emil')];
  const opening = { idempotencyKey: 'same', type: 'car', name: 'Car', value: '7' };
  const noras = await accepted(nora.post('/holdings', opening));
  const emils = await accepted(emil.post('/holdings', opening));
  for (const request of [
    emil.client.get('/wealth/holdings/savings'),
    emil.patch('savings', { value: '1' }),
    emil.patch(String(emils.holdingId), { parent: 'pension' }),
    emil.sell(String(emils.holdingId), { amount: '1', proceeds: { to: 'existing', holdingId: 'savings' } }),
    emil.undo(noras),
  ])
    await expectRefusal(request, 'not_found');
  expect(await emil.netWorth()).toBe('7');
});

it('leaves nothing of a write that fails halfway', async () => {
  const service = await start();
  const nora = await service.as('nora');
  const before = await nora.portfolio();
  service.database.sqlite.exec(`
    CREATE TRIGGER full BEFORE INSERT ON wealth_entry WHEN NEW.holding_id = 'car'
    BEGIN SELECT RAISE(ABORT, 'the disk is full'); END`);
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => logged.mockRestore());
  const { status } = await nora.sell('car', {
    amount: '20000',
    proceeds: { to: 'existing', holdingId: 'savings' },
  });
  expect([status, await nora.portfolio()]).toEqual([500, before]);
});

it('finds the books, their receipts and their keys again after a restart', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'books-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'service.sqlite');
  const deposit = { idempotencyKey: 'kept', action: 'deposit', amount: '0.01' };

  const first = await start({ file });
  const nora = await first.as('nora');
  const before = await nora.netWorth();
  const receipt = await accepted(nora.record('savings', deposit));
  const after = await nora.portfolio();
  await first.close();

  const returned = await (await start({ file })).as('nora');
  expect(await accepted(returned.record('savings', deposit))).toEqual(receipt);
  expect(await returned.portfolio()).toEqual(after);
  await accepted(returned.undo(receipt));
  expect(await returned.netWorth()).toBe(before);
});
