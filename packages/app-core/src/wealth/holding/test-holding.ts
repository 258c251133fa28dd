import { findCuratedType } from '@orvelle/wealth/catalog/catalog.ts';
import type { HoldingDetail, LedgerRow } from '@orvelle/wealth/wire/holdings.ts';

export function typeOf(slug: string): HoldingDetail['type'] {
  const type = findCuratedType(slug);
  if (!type) throw new Error(`The catalogue has no type "${slug}"`);
  return type;
}

/** For tests: a car of which everything is known. */
export const testHolding = (change: Partial<HoldingDetail> = {}): HoldingDetail => ({
  id: 'car',
  name: 'Family car',
  status: 'ACTIVE',
  sold: false,
  saleReceiptId: null,
  type: typeOf('car'),
  account: null,
  currency: 'EUR',
  unit: 'ITEM',
  quantity: '1',
  value: { base: '21500', baseCurrency: 'EUR', native: '21500', currency: 'EUR' },
  livePriced: false,
  unpriced: false,
  instrument: null,
  attributes: {},
  missing: [],
  acquired: { date: '2022-04-01', precision: 'MONTH' },
  costBasis: { total: '36900' },
  yourShareApplies: true,
  yourSharePercent: '100',
  today: '2026-06-15',
  restating: false,
  freshness: {
    freshness: 'fresh',
    lastConfirmedOn: '2026-06-14',
    lastValuedOn: '2026-06-14',
    lastPricedOn: null,
    evidence: 'STATED',
  },
  facts: {
    gainSinceCost: null,
    income12m: { events: 0, total: '0' },
    expectedReturn: null,
    reinvests: false,
  },
  lots: { realisedGain: { known: '0', unknownCount: 0 } },
  cadence: { source: 'class', updateEveryDays: 365 },
  notOnStatement: null,
  ownValueSuperseded: false,
  valueHistory: [],
  recentActivity: [],
  children: [],
  parent: null,
  collateral: { securedBy: [], secures: [] },
  counterparty: null,
  ownership: [],
  ...change,
});

export const testLedgerRow = (change: Partial<LedgerRow> = {}): LedgerRow => ({
  id: crypto.randomUUID(),
  kind: 'VALUATION',
  receiptId: null,
  occurredOn: '2026-06-14',
  precision: 'DAY',
  quantityDelta: null,
  totalAmount: '21500',
  currency: 'EUR',
  evidence: 'STATED',
  ...change,
});
