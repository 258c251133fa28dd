import { describe, expect, it } from 'vitest';
import { bankAccountTitle } from './account-title.ts';
import { type ConnectionFacts, connectionState } from './connection-state.ts';
import { importProgress } from './import-progress.ts';
import { filterInstitutions, reconnectInstitution } from './institutions.ts';
import { readBankLanding } from './landing.ts';
import { looksLikePrivateKey, needsOwnAppSetup } from './own-app.ts';
import { isFreeCredits, quotedAccountPrice } from './prices.ts';

it('shows a connection in its gravest state', () => {
  const connection: ConnectionFacts = {
    status: 'ACTIVE',
    import: { status: 'DONE' },
    accounts: [{ pausedReason: null }],
    accessEndingSoon: false,
    staleDays: null,
  };
  const troubles: [Partial<ConnectionFacts>, string][] = [
    [{}, 'ACTIVE'],
    [{ staleDays: 2 }, 'ACTIVE'],
    [{ staleDays: 3 }, 'STALE'],
    [{ accessEndingSoon: true }, 'ENDING'],
    [{ accounts: [{ pausedReason: null }, { pausedReason: 'CREDITS' }] }, 'PAUSED'],
    [{ import: { status: 'RUNNING' } }, 'IMPORTING'],
    [{ status: 'ERROR' }, 'ERROR'],
    [{ status: 'REVOKED' }, 'EXPIRED'],
  ];
  for (const [trouble, state] of troubles)
    expect(connectionState(Object.assign(connection, trouble))).toBe(state);
});

it.each([
  [
    { bankImport: 'i1', bankError: 'credits' },
    { importId: 'i1', error: 'credits', reconnect: null },
  ],
  [
    { bankImport: '', bankError: 'CANCELLED', reconnect: 'abc' },
    { importId: null, error: null, reconnect: 'abc' },
  ],
  [{ bankError: 'Call this number' }, { importId: null, error: null, reconnect: null }],
])('reads the landing %j', (query, landing) => {
  expect(readBankLanding(new Map(Object.entries(query)))).toEqual(landing);
});

describe('prices', () => {
  const countries = [
    { country: 'RO', creditsPerAccountMonth: '10' },
    { country: 'LT', creditsPerAccountMonth: '9.50' },
    { country: 'US', creditsPerAccountMonth: '9.5' },
  ];

  it("quotes the reader's country, else the first of the cheapest", () => {
    expect(quotedAccountPrice(countries, 'RO')).toBe('10');
    expect(quotedAccountPrice(countries, 'DE')).toBe('9.50');
    expect(quotedAccountPrice([], 'DE')).toBeNull();
  });

  it('draws a line only for a price above zero', () => {
    expect(['0', '0.00', '-1', '', 'abc', '0.01'].filter((price) => !isFreeCredits(price))).toEqual(['0.01']);
  });
});

describe('the banks of a country', () => {
  const banks = [
    { id: 'ca', name: 'Crédit Agricole', customerTypes: ['BUSINESS'] },
    { id: 'ca2', name: 'Crédit Agricole', customerTypes: ['PERSONAL'] },
    { id: 'us', name: 'Any bank', customerTypes: ['PERSONAL'] },
  ] as const;

  it.each([
    [' CREDIT ', ['ca', 'ca2']],
    ['  ', ['ca', 'ca2', 'us']],
  ])('are searched for %j', (query, ids) => {
    expect(filterInstitutions(banks, query).map(({ id }) => id)).toEqual(ids);
  });

  it.each([
    ['ca2', 'ca2'],
    ['us:first-national', 'us'],
    ['usa', undefined],
    ['ca', undefined],
  ])('reconnect a personal account at %s through %s', (id, found) => {
    expect(reconnectInstitution(banks, { id, customerType: 'PERSONAL' })?.id).toBe(found);
  });
});

it('counts the settled accounts of an import', () => {
  const accounts = [
    { status: 'DONE', transactions: 10 },
    { status: 'RUNNING', transactions: 2 },
    { status: 'SKIPPED', transactions: 0 },
  ] as const;
  expect(importProgress({ accounts })).toEqual({ done: 2, total: 3, transactions: 12 });
});

it.each([
  [[], true, null, true],
  [['DE'], true, null, false],
  [[], false, null, false],
  [[], true, {}, false],
])(
  'with countries %j, an own app offered %s and saved %j, the setup comes first: %s',
  (countries, available, app, isFirst) => {
    expect(needsOwnAppSetup({ countries, ownApp: { available, app } })).toBe(isFirst);
  },
);

it.each([
  ['RSA PRIVATE KEY', '\nabc\n', 'PRIVATE KEY', true],
  ['PRIVATE KEY', '', 'PRIVATE KEY', false],
  ['PUBLIC KEY', '\nabc\n', 'PUBLIC KEY', false],
])('a block from %s over %j to %s is a private key: %s', (begin, body, end, isKey) => {
  expect(looksLikePrivateKey(`Key:\n-----BEGIN ${begin}-----${body}-----END ${end}-----\n`)).toBe(isKey);
});

it.each([
  ['Checking', 'USD', 'Checking USD'],
  ['Checking USD', 'usd', 'Checking USD'],
  ['Joint (GBP)', 'GBP', 'Joint (GBP)'],
  ['Étéron', 'RON', 'Étéron RON'],
  ['', 'RON', 'RON'],
  [' Main ', null, 'Main'],
  ['Main', ' ron ', 'Main ron'],
])('titles the account %j in %j as %s', (name, currency, title) => {
  expect(bankAccountTitle(name, currency)).toBe(title);
});
