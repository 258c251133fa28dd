import { readFileSync } from 'node:fs';
import { dec, sumDecimals, toDecimalString } from '@orvelle/wealth/decimal.ts';
import type {
  CategoryRule,
  SpendingCategory,
  SpendingOverview,
  SpendingTransaction,
  TransactionPage,
} from '@orvelle/wealth/wire/spending.ts';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { chatOf } from '../assistant/test-chat.ts';
import { HOUSEHOLD_ID } from '../people.ts';
import { type Service, startService } from '../service.ts';
import { controlOf, signIn, type TestClient } from '../test-client.ts';
import { mintSession, refusal, type TestSession } from '../tools/test-tools.ts';
import { accepted, expectRefusal, TODAY } from '../wealth/test-books.ts';

type Query = Record<string, string>;

const JUNE = { from: '2026-06-01', to: '2026-06-30' };

let service: Service;
let nora: TestClient;
let tools: TestSession;

beforeAll(async () => {
  service = await startService({ now: TODAY, control: true });
  nora = await signIn(service, 'nora');
  tools = await mintSession(nora);
});
afterAll(() => service.close());

const get = <Body>(path: string, query: Query = {}, client = nora) =>
  accepted(client.get<Body>(`/wealth/spending/${path}?${new URLSearchParams(query)}`));

const categories = async (client = nora) =>
  (await get<{ categories: SpendingCategory[] }>('categories', {}, client)).categories;
const categoryNamed = async (name: string) => (await categories()).find((one) => one.name === name)!;
const rules = async () =>
  (await get<{ rules: CategoryRule[] }>('rules')).rules.map(
    ({ label, category }) => `${label}: ${category.name}`,
  );

async function allRows(query: Query) {
  const rows: SpendingTransaction[] = [];
  for (let cursor: string | null = ''; cursor !== null; ) {
    const page: TransactionPage = await get('transactions', {
      ...query,
      limit: '170',
      ...(cursor && { cursor }),
    });
    rows.push(...page.rows);
    cursor = page.nextCursor ?? null;
  }
  return rows;
}

function totalOf(rows: SpendingTransaction[], sign: 1 | -1) {
  const amounts = rows.flatMap(({ ownMove, amount }) =>
    ownMove || !amount.base ? [] : dec(amount.base.amount),
  );
  return toDecimalString(
    sumDecimals(amounts.map((amount) => amount.times(sign)).filter((amount) => amount.gt(0))),
  );
}

describe.each(['EUR', 'BTC'])('kept in %s', (baseCurrency) => {
  beforeAll(async () => {
    await accepted(nora.patch('/wealth/settings', { org: { baseCurrency } }));
    return () => accepted(nora.patch('/wealth/settings', { org: { baseCurrency: 'EUR' } }));
  });

  it.each<[Query, Query, string]>([
    [{ granularity: 'month', anchor: '2026-06-01' }, JUNE, ''],
    [{ granularity: 'month', anchor: '2025-04-01' }, { from: '2025-04-01', to: '2025-04-30' }, ''],
    [
      { granularity: 'week', anchor: '2025-12-29' },
      { from: '2025-12-29', to: '2026-01-04' },
      'nordbank-current',
    ],
    [
      { granularity: 'year', anchor: '2026-01-01' },
      { from: '2026-01-01', to: '2026-12-31' },
      'nordbank-savings',
    ],
    [{ granularity: 'year', anchor: '2025-01-01' }, { from: '2025-01-01', to: '2025-12-31' }, ''],
    [
      { granularity: 'custom', from: '2026-01-27', to: '2026-06-12' },
      { from: '2026-01-27', to: '2026-06-12' },
      '',
    ],
    [{ granularity: 'month', anchor: '2026-06-01' }, JUNE, 'of-another-workspace'],
  ])('the overview, its bar, the list and the tool agree on %j', async (period, span, accounts) => {
    const overview = await get<SpendingOverview>('overview', { ...period, accounts });
    const rows = await allRows({ ...span, accounts });
    const ever = await allRows({ accounts });
    const [spent, income] = [totalOf(rows, -1), totalOf(rows, 1)];
    const saved = toDecimalString(dec(income).minus(spent));
    const previousSpent = totalOf(await allRows({ ...overview.previousPeriod, accounts }), -1);

    expect(overview).toMatchObject({
      baseCurrency,
      moneyOut: spent,
      moneyIn: income,
      net: saved,
      previousMoneyOut: previousSpent,
      transactionCount: new Set(rows.map(({ id }) => id)).size,
      hasData: true,
      dataFrom: ever.at(-1)?.bookingDate ?? null,
      dataTo: ever[0]?.bookingDate ?? null,
      accounts: [{ name: 'Current account' }, { name: 'Rainy-day savings' }],
    });
    if (period.granularity !== 'custom')
      expect(overview.series.buckets).toContainEqual({ period: span, moneyOut: spent });

    for (const group_by of ['category', 'merchant']) {
      const asked = { ...period, accounts: accounts ? [accounts] : [], group_by, limit: 100 };
      const answer = await tools.call<{ totals: object; groups: { spent: string }[] }>(
        'wealth_spending',
        asked,
      );
      // A model would tell a total of zero as a fact.
      if (accounts === 'of-another-workspace') {
        expect(answer).toMatchObject(refusal('not_found', 'no bank account'));
        continue;
      }
      expect(answer.totals).toEqual({ spent, income, saved, previousSpent });
      expect(toDecimalString(sumDecimals(answer.groups.map((group) => group.spent)))).toBe(spent);
    }
  });
});

// The service's day is a Monday. On a Sunday evening in Los Angeles, the week that begins there is still to
// come.
it.each([
  ['2026-06-14', '2026-06-08'],
  ['2026-06-15', '2026-06-15'],
])('ends the bars on %s with the week from %s', async (today, last) => {
  const week = { granularity: 'week', anchor: '2026-06-08', today };
  const { series } = await get<SpendingOverview>('overview', week);
  expect(series.buckets.at(-1)?.period.from).toBe(last);
  expect(series.buckets).toHaveLength(12);
});

it('counts neither a move between own accounts nor a row without a rate', async () => {
  const day = (day: string) =>
    get<SpendingOverview>('overview', { granularity: 'custom', from: day, to: day });
  const moved = await day('2026-05-27');
  expect(moved.moneyIn).toBe('0');
  expect(dec(moved.moneyOut).lt(400)).toBe(true);
  const abroad = await day('2026-06-12');
  expect(abroad).toMatchObject({ unconvertedCount: 1, unconvertedCurrencies: ['VND'] });
  expect(abroad.biggestPayments.every(({ amount }) => amount.base)).toBe(true);
});

it('refuses a merchant that the tool is given by its name', async () => {
  const merchants = (given: string) => tools.call('wealth_transactions', { merchants: [given] });
  expect(await merchants('Schuhhaus Brandt')).toMatchObject(refusal('not_found', 'wealth_spending lists'));
  expect(await merchants('schuhhaus-brandt')).toMatchObject({ total: expect.any(Number) });
});

it.each<[Query, string[]]>([
  [{ q: 'OLANDS lant' }, ['Ölands Lanthandel']],
  [{ q: '%' }, []],
  [{ merchant: 'schuhhaus-brandt,unknown' }, ['Schuhhaus Brandt', 'Schuhhaus Brandt']],
  [{ min: '345', max: '1180', direction: 'OUT' }, ['Mortgage payment', 'Hausverwaltung Linde']],
  [{ direction: 'IN', accounts: 'nordbank-savings' }, ['Interest']],
  [{ uncategorized: 'true', min: '100' }, ['Ingrid Holm']],
])('narrows June by %j', async (filter, names) => {
  expect((await allRows({ ...JUNE, ...filter })).map(({ counterpartyName }) => counterpartyName)).toEqual(
    names,
  );
});

it('lets the built-in rules answer each skill with the figures of the tools', async () => {
  const texts = readFileSync(
    new URL(import.meta.resolve('@orvelle/i18n/translations/en/shared.json')),
    'utf8',
  );
  async function answerTo(text: string) {
    const chat = chatOf(service, nora);
    await chat.say(text);
    return chat.last();
  }
  const skill = (name: string) =>
    answerTo(JSON.parse(texts.match(new RegExp(`"[^"\n]*Load the .."?${name}.*"`))![0]));
  const inEuros = (amount: string) => `€${Number(amount).toLocaleString('en', { minimumFractionDigits: 2 })}`;
  const may = inEuros(totalOf(await allRows({ from: '2026-05-01', to: '2026-05-31' }), -1));

  expect(await skill('find-savings')).toContain(
    '1. Cancel Kraftraum Gym, if you can do without it: **€478.80**',
  );
  expect(await skill('find-subscriptions')).toContain(
    'Bildstrom Films: €15.99 a month, €191.88 a year. It rose from €12.99 to €15.99 on Apr 12, 2026',
  );
  expect(await skill('check-mistakes')).toContain('Jun 6, 2026, Schuhhaus Brandt, €89.95: charged 2 times');
  expect(await skill('where-money-goes')).toContain(
    `**${inEuros(totalOf(await allRows({}), -1))}** went out`,
  );
  expect(await skill('explain-month')).toMatch(new RegExp(`${may}.* went out.*Werkstatt Dahl €684.20`, 's'));
  expect(await answerTo('How much did I spend last month?')).toContain(`**${may}** went out`);
});

it('keeps a note through the route and the tool, and tells other windows', async () => {
  const [row] = await allRows({ q: 'Werkstatt' });
  const path = `/wealth/spending/transactions/${row!.id}`;
  const version = () => service.live.versions(HOUSEHOLD_ID)['d/wealth']!;
  expect(await accepted(nora.patch(path, { note: ' New brakes ' }))).toEqual({ ...row, note: 'New brakes' });
  expect(await allRows({ q: 'brakes' })).toHaveLength(1);
  await expectRefusal(nora.patch(path, { note: 'x'.repeat(501) }), 'validation');

  const before = version();
  await tools.write('wealth_transaction_update', { transaction_id: row!.id, remove_note: true });
  expect(await allRows({ q: 'Werkstatt' })).toEqual([row]);
  expect(version()).toBe(before + 1);
});

it('files a merchant for always, and takes transactions and rules along in a merge', async () => {
  const [kiosk, ...others] = await allRows({ merchant: 'kiosk-24' });
  await tools.write('wealth_category_create', { name: 'Treats' });
  expect(await tools.call('wealth_category_create', { name: 'treats' })).toEqual(refusal('conflict'));
  const filing = { transaction_ids: [kiosk!.id], category: 'treats' };
  expect(await tools.write('wealth_categorize', filing)).toMatchObject({ changed: 1, rules: [] });
  expect(await tools.write('wealth_categorize', { ...filing, always: true })).toMatchObject({
    changed: others.length,
  });

  const [treats, leisure] = [await categoryNamed('Treats'), await categoryNamed('Leisure')];
  const merge = (intoId: string) => nora.post(`/wealth/spending/categories/${treats.id}/merge`, { intoId });
  await expectRefusal(merge(treats.id), 'validation');
  expect(await accepted(merge(leisure.id))).toEqual({ moved: others.length + 1 });
  expect(await categoryNamed('Treats')).toBeUndefined();
  expect(await allRows({ category: leisure.id })).toHaveLength(leisure.transactionCount + others.length + 1);
  expect(await rules()).toEqual(['Bauhof Tessin: Home', 'Bäckerei Korn: Eating out', 'Kiosk 24: Leisure']);
});

it('lets a viewer only read, and nobody reach into another workspace', async () => {
  const [maja, emil] = [await signIn(service, 'maja'), await signIn(service, 'emil')];
  const [
    { id: rowId },
    { id: categoryId },
    {
      rules: [rule],
    },
    [own],
  ] = await Promise.all([
    allRows(JUNE).then((rows) => rows[0]!),
    categoryNamed('Home'),
    get<{ rules: CategoryRule[] }>('rules', {}, maja),
    categories(emil),
  ]);
  for (const [client, code] of [
    [maja, 'forbidden'],
    [emil, 'not_found'],
  ] as const) {
    const at = (path: string) => `/wealth/spending/${path}`;
    await expectRefusal(client.patch(at(`transactions/${rowId}`), { note: 'Mine' }), code);
    await expectRefusal(client.patch(at(`categories/${categoryId}`), { hidden: true }), code);
    await expectRefusal(client.post(at(`categories/${own!.id}/merge`), { intoId: categoryId }), code);
    await expectRefusal(client.delete(at(`rules/${rule!.id}`)), code);
    const filing = { transaction_ids: [rowId], category: 'Home' };
    expect(await (await mintSession(client)).call('wealth_categorize', filing)).toEqual(refusal(code));
  }
  const month = { granularity: 'month', anchor: TODAY };
  expect(await get('overview', month, emil)).toMatchObject({ hasData: false, dataFrom: null, accounts: [] });
});

it('neither repeats nor skips a row when others arrive between two pages', async () => {
  const before = (await allRows(JUNE)).map(({ id }) => id);
  const first = await get<TransactionPage>('transactions', { ...JUNE, limit: '7' });
  await controlOf(service).order('transactions', { total: 2000 });
  const rest = await get<TransactionPage>('transactions', {
    ...JUNE,
    limit: '500',
    cursor: first.nextCursor!,
  });
  const seen = [...first.rows, ...rest.rows].map(({ id }) => id);
  expect(rest.total).toBeGreaterThan(before.length);
  expect(seen.filter((id) => before.includes(id))).toEqual(before);
});
