import { customPeriod, periodFor, stepPeriod } from '@orvelle/wealth/spending-period.ts';
import { describe, expect, it } from 'vitest';
import { OTHER_CHART_VAR } from '../presentation.ts';
import { accountFilterIds, accountFilterOptions } from './account-filter.ts';
import { categoryChartVar } from './category-look.ts';
import { hasLittleHistory, meterWidth, overviewBars, overviewComparison } from './overview.ts';
import { type NoticeFacts, type PageFacts, spendingBankNotices, spendingPageState } from './page-state.ts';
import { latestDataPeriod, periodLabel, switchGranularity } from './periods.ts';
import {
  dayHeading,
  EMPTY_TRANSACTION_FILTERS,
  type TransactionFilters,
  transactionQuery,
} from './transactions.ts';

const TODAY = '2026-10-15';
const OCTOBER = periodFor('month', TODAY);
const SEPTEMBER = stepPeriod(OCTOBER, -1);

describe('a period', () => {
  it.each([
    [periodFor('week', '2026-10-04'), 'Sep 28 – Oct 4, 2026'],
    [periodFor('week', '2026-01-01'), 'Dec 29, 2025 – Jan 4, 2026'],
    [stepPeriod(periodFor('month', '2026-12-31'), 1), 'January 2027'],
    [stepPeriod(periodFor('year', TODAY), -1), '2025'],
    [stepPeriod(customPeriod('2026-09-20', '2026-09-10'), -1), 'Aug 30 – Sep 9, 2026'],
    [stepPeriod(customPeriod(TODAY, TODAY), 1), 'Oct 16, 2026'],
    [customPeriod('2025-01-01', '2025-12-31'), '2025'],
    [customPeriod('2028-02-01', '2028-02-29'), 'February 2028'],
    [customPeriod('2028-02-01', '2028-02-28'), 'Feb 1 – Feb 28, 2028'],
    [switchGranularity(OCTOBER, 'week', TODAY), 'Oct 12 – Oct 18, 2026'],
    [switchGranularity(periodFor('week', '2026-09-28'), 'month', TODAY), 'October 2026'],
  ])('%j reads %s', (period, label) => {
    expect(periodLabel(period, 'en')).toBe(label);
  });

  it.each([
    [0, '2026-09-30', SEPTEMBER],
    [1, '2026-09-30', null],
    [0, '2026-10-01', null],
    [0, null, null],
  ])('with %i transactions and a record until %s gives way to %j', (transactionCount, dataTo, next) => {
    expect(latestDataPeriod(OCTOBER, { transactionCount, dataTo })).toEqual(next);
  });
});

it.each<[Partial<TransactionFilters>, string[], object | null]>([
  [{ q: '  ', min: '1,234.5', max: '-3' }, [], {}],
  [{ q: ' rent ', min: ' 12,50 ', max: '0' }, [], { q: 'rent', min: '12.50', max: '0' }],
  [
    { direction: 'IN', uncategorized: true },
    ['a'],
    { direction: 'IN', uncategorized: 'true', accounts: 'a' },
  ],
  [{ accountIds: ['b', 'c'] }, ['a', 'b'], { accounts: 'b' }],
  [{ accountIds: ['c'] }, [], { accounts: 'c' }],
  [{ accountIds: ['c'] }, ['a', 'b'], null],
])('asks for %j within the accounts %j as %j', (filters, pageAccounts, query) => {
  expect(transactionQuery({ ...EMPTY_TRANSACTION_FILTERS, ...filters }, null, pageAccounts)).toEqual(query);
});

it('heads a day by how far off it is', () => {
  const heading = (day: string) =>
    dayHeading(day, '2027-01-01', 'en', { today: 'Today', yesterday: 'Yesterday' });
  expect(['2027-01-02', '2027-01-01', '2026-12-31', '2026-12-30'].map(heading)).toEqual([
    'Sat, Jan 2',
    'Today',
    'Yesterday',
    'Wed, Dec 30, 2026',
  ]);
});

it('offers a bank as a filter only where it has several accounts', () => {
  const accounts = ['north:a', 'coast:b', 'north:c'].map((id) => ({
    id,
    name: id === 'north:c' ? 'Savings' : 'Current account',
    connectionId: id.slice(0, 5),
    bank: id.slice(0, 5),
  }));
  const options = accountFilterOptions(accounts);
  const values = options.map(({ value }) => value);
  expect(options.map(({ label }) => label)).toEqual([
    null,
    'north',
    'Current account',
    'Savings',
    'Current account · coast',
  ]);
  expect(values).toEqual(['all', 'bank:north', 'account:north:a', 'account:north:c', 'account:coast:b']);
  expect(
    ['all', 'bank:north', 'account:coast:b', 'account:gone'].map((value) =>
      accountFilterIds(value, accounts),
    ),
  ).toEqual([[], ['north:a', 'north:c'], ['coast:b'], []]);
});

const bank = (id: string, facts: Partial<NoticeFacts> = {}): NoticeFacts => ({
  id,
  status: 'ACTIVE',
  institution: { name: id },
  accessEndsOn: null,
  accessEndingSoon: false,
  import: null,
  accounts: [],
  ...facts,
});
const RUNNING = { import: { status: 'RUNNING' } } as const;

it.each<[Partial<PageFacts>, string]>([
  [{ banksHidden: true, connections: null }, 'unavailable'],
  [{ connections: null }, 'loading'],
  [{ connections: null, summaryFailed: true }, 'error'],
  [{ connections: [bank('a', { status: 'DISCONNECTED' })], spendingHidden: true }, 'no_bank'],
  [{ spendingHidden: true }, 'unavailable'],
  [{ summaryFailed: true, connections: [bank('a', RUNNING)] }, 'error'],
  [{ summaryFailed: true, summaryLoaded: true }, 'ready'],
  [{ connections: [bank('a', RUNNING)] }, 'importing'],
  [{ connections: [bank('a', RUNNING)], summaryLoaded: true }, 'importing'],
  [{ connections: [bank('a', RUNNING)], summaryLoaded: true, hasData: true }, 'ready'],
  [{}, 'loading'],
])('with %j the page is %s', (facts, state) => {
  const nothing = {
    banksHidden: false,
    spendingHidden: false,
    summaryLoaded: false,
    summaryFailed: false,
    hasData: false,
  };
  expect(spendingPageState({ ...nothing, connections: [bank('a')], ...facts })).toBe(state);
});

it('puts the most urgent notice first, and has none of a disconnected bank', () => {
  const troubled = {
    ...RUNNING,
    accessEndingSoon: true,
    accounts: [{ name: 'Giro', pausedReason: 'CREDITS' }],
  } as const;
  const notices = spendingBankNotices([
    bank('a', troubled),
    bank('b', { ...troubled, status: 'REVOKED' }),
    bank('c', { ...troubled, status: 'DISCONNECTED' }),
    bank('d', { accessEndingSoon: true }),
  ]);
  expect(notices.map(({ kind, bank }) => `${kind} ${bank}`)).toEqual([
    'ENDED b',
    'PAUSED a',
    'ENDING a',
    'ENDING d',
    'IMPORTING a',
  ]);
});

describe('the figures', () => {
  const lastRead = (day: string, id = 'giro') => ({ accounts: [{ id, balanceAt: `${day}T06:00:00Z` }] });
  const account = (id: string) => ({ id, connectionId: 'bank', name: id, bank: 'bank' });

  it.each([
    [{ dataFrom: null }, { kind: 'none' }],
    [{ dataFrom: '2026-10-01' }, { kind: 'none' }],
    [{ today: '2026-10-31' }, { kind: 'running', previous: '100' }],
    [{ connections: [lastRead('2026-10-12')] }, { kind: 'running', previous: '100' }],
    [{ connections: [lastRead('2026-09-12')] }, { kind: 'running', previous: '100' }],
    [{ connections: [lastRead('2026-08-31')] }, { kind: 'more', difference: '20' }],
    [{ connections: [lastRead('2026-10-12', 'without transactions')] }, { kind: 'more', difference: '20' }],
    [
      { connections: [lastRead('2026-10-12')], accountIds: ['giro'] },
      { kind: 'running', previous: '100' },
    ],
    [
      { connections: [lastRead('2026-10-12')], accountIds: ['elsewhere'] },
      { kind: 'more', difference: '20' },
    ],
    [{ moneyOut: '100.00' }, { kind: 'same' }],
    [{ moneyOut: '80.50' }, { kind: 'less', difference: '19.5' }],
    [{ moneyOut: '100.00004321' }, { kind: 'more', difference: '0.00004321' }],
  ])('compare %j as %j', (change, comparison) => {
    const october = {
      period: OCTOBER,
      previousPeriod: SEPTEMBER,
      today: '2026-11-01',
      dataFrom: '2026-09-30',
      accounts: [account('giro'), account('elsewhere')],
      accountIds: [],
      connections: [lastRead('2026-11-01')],
    };
    expect(overviewComparison({ ...october, moneyOut: '120', previousMoneyOut: '100', ...change })).toEqual(
      comparison,
    );
  });

  it('mark the bar of the shown period, and January with its year', () => {
    const buckets = [periodFor('month', '2026-01-01'), OCTOBER].map((period) => ({ period, moneyOut: '1' }));
    expect(overviewBars({ granularity: 'month', buckets }, OCTOBER, 'en')).toMatchObject([
      { label: 'Jan 2026', current: false },
      { label: 'Oct', current: true },
    ]);
  });

  it('keep to their bounds', () => {
    expect([
      meterWidth('0', '0'),
      meterWidth('50', '200'),
      meterWidth('9', '3'),
      meterWidth('-1', '3'),
    ]).toEqual([0, 25, 100, 0]);
    expect(
      ['2026-03-01', '2026-03-02', null].map((dataTo) =>
        hasLittleHistory({ dataFrom: '2026-01-01', dataTo }),
      ),
    ).toEqual([true, false, false]);
    expect(['chart-05', 'chart-12', 'chart-0', 'teal'].map(categoryChartVar)).toEqual([
      'var(--chart-5)',
      'var(--chart-2)',
      OTHER_CHART_VAR,
      OTHER_CHART_VAR,
    ]);
  });
});
