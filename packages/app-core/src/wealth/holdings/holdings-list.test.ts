import { describe, expect, it } from 'vitest';
import { filterHoldingsList, listFilterFromParam } from './list-filter.ts';
import { groupHoldings, holdingsTotals } from './list-groups.ts';
import { formatListMoney } from './list-money.ts';
import { awaitingRateCurrencies, toListRow } from './list-row.ts';
import { sortHoldings } from './list-sort.ts';
import { type TestHoldingOptions, testHolding } from './test-holding.ts';

const rowsOf = (holdings: Record<string, TestHoldingOptions>) =>
  Object.entries(holdings).map(([name, options]) => toListRow(testHolding(name, options)));

const names = (rows: { name: string }[]) => rows.map(({ name }) => name);

it.each([
  [' Needs-Value ', 'NEEDS_UPDATE'],
  ['stale', 'NEEDS_UPDATE'],
  ['archived', null],
  ['', null],
  [null, null],
])('the address word %j opens the list on %s', (param, filter) => {
  expect(listFilterFromParam(param)).toBe(filter);
});

describe('filtering', () => {
  const rows = rowsOf({
    'Cabin, Öland': { freshness: 'due' },
    Oland: { account: { name: 'Crédit Nord' } },
    Painting: { base: null },
    Fund: { unpriced: true },
    Dong: { base: null, native: '5', currency: 'VND' },
    Old: { freshness: 'overdue' },
  });

  it.each([
    ['ALL', '   ', names(rows)],
    ['ARCHIVED', '', names(rows)],
    ['NEEDS_UPDATE', '', ['Cabin, Öland', 'Painting', 'Fund', 'Old']],
    ['ALL', 'oland', ['Cabin, Öland', 'Oland']],
    ['ALL', ' ÖLAND ', ['Cabin, Öland', 'Oland']],
    ['ALL', 'land credit', ['Oland']],
    ['ALL', 'nord savings', ['Oland']],
    ['NEEDS_UPDATE', 'oland', ['Cabin, Öland']],
    ['ALL', '.*', []],
  ] as const)('%s with the search %j', (filter, text, expected) => {
    expect(names(filterHoldingsList(rows, filter, text))).toEqual(expected);
  });
});

it.each<[string, 'VALUE' | 'LAST_VALUED', Record<string, TestHoldingOptions>, string]>([
  [
    'unknown after zero and less',
    'VALUE',
    { a: { base: null }, b: { base: '-1' }, c: { base: null }, d: { base: '0' } },
    'dbac',
  ],
  [
    'as numbers, ties as served',
    'VALUE',
    { a: { base: '9' }, b: { base: '10' }, c: { base: '10.00' } },
    'bca',
  ],
  ['by the share', 'VALUE', { a: { base: '100', yourSharePercent: '50' }, b: { base: '51' } }, 'ba'],
  [
    'to the last digit',
    'VALUE',
    { a: { base: '999999999999999.01' }, b: { base: '999999999999999.02' } },
    'ba',
  ],
  ['uncounted rows too', 'VALUE', { a: { base: '1' }, b: { base: '2', contributes: false } }, 'ba'],
  [
    'never confirmed first',
    'LAST_VALUED',
    { a: {}, b: { lastConfirmedOn: '2025-12-31' }, c: { lastConfirmedOn: null }, d: {} },
    'cbad',
  ],
])('sorts %s', (_, sort, holdings, expected) => {
  const rows = Object.freeze(rowsOf(holdings));
  expect(names(sortHoldings(rows, sort)).join('')).toBe(expected);
});

it('groups by side and class, the largest part first, and never states an unknown sum as zero', () => {
  const rows = rowsOf({
    mortgage: { superclass: 'MORTGAGE', base: '900' },
    wrapper: { superclass: 'RETIREMENT', base: '700', contributes: false },
    dong: { superclass: 'VEHICLE', base: null, native: '5', currency: 'VND' },
    uncounted: { base: null, native: '5', currency: 'IDR', contributes: false },
    flat: { superclass: 'REAL_ESTATE', base: '400', yourSharePercent: '25' },
    lei: { base: null, native: '5', currency: 'RON' },
    savings: { base: '150' },
    moreLei: { base: null, native: '5', currency: 'RON' },
  });
  const table = groupHoldings(rows).map((group) => [
    group.superclass,
    group.subtotal,
    group.hasKnownValue,
    group.awaitingCurrencies,
    names(group.rows),
  ]);
  expect(table).toEqual([
    ['CASH', '150', true, ['RON'], ['uncounted', 'lei', 'savings', 'moreLei']],
    ['REAL_ESTATE', '100', true, [], ['flat']],
    ['RETIREMENT', '0', true, [], ['wrapper']],
    ['VEHICLE', '0', false, ['VND'], ['dong']],
    ['MORTGAGE', '900', true, [], ['mortgage']],
  ]);
  expect(awaitingRateCurrencies(rows)).toEqual(['VND', 'IDR', 'RON']);
});

it.each<[string, Record<string, TestHoldingOptions>, string[]]>([
  ['nothing', {}, ['0', '0', '0']],
  ['more owed than owned', { a: {}, b: { superclass: 'MORTGAGE', base: '150' } }, ['100', '150', '-50']],
  ['cents', { a: { base: '0.1' }, b: { base: '0.2', superclass: 'FUND' } }, ['0.3', '0', '0.3']],
  [
    'shares, unrounded',
    { a: { base: '0.1', yourSharePercent: '33.33' }, b: { superclass: 'MORTGAGE', yourSharePercent: '0' } },
    ['0.03333', '0', '0.03333'],
  ],
  [
    'only what counts',
    { a: { yourSharePercent: '100.00' }, b: { contributes: false }, c: { base: null } },
    ['100', '0', '100'],
  ],
  [
    '15 digits',
    { a: { base: '999999999999999.98' }, b: { base: '0.01' } },
    ['999999999999999.99', '0', '999999999999999.99'],
  ],
])('totals %s', (_, holdings, expected) => {
  const { assets, liabilities, net } = holdingsTotals(groupHoldings(rowsOf(holdings)));
  expect([assets, liabilities, net]).toEqual(expected);
});

it.each([
  ['1234.56', 'USD', '$1,235'],
  ['2.5', 'USD', '$2'],
  ['3.5', 'USD', '$4'],
  ['-50', 'EUR', '-€50'],
  ['0.42', 'USD', '$0.42'],
  ['0', 'USD', '$0'],
  ['1.5', 'BTC', '1.5 BTC'],
  ['1.25', 'MILES', '1.25 MILES'],
  [null, 'USD', 'unknown'],
])('writes %s %s as %s', (amount, code, text) => {
  expect(formatListMoney(amount, code, { locale: 'en', dash: 'unknown' })).toBe(text);
});
