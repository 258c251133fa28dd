import { SUPERCLASS_INFO, type Superclass } from '@orvelle/wealth/vocab/superclasses.ts';
import type { HoldingListItem, HoldingValue } from '@orvelle/wealth/wire/holdings.ts';

export type TestHoldingOptions = Partial<Omit<HoldingListItem, 'freshness'>> &
  Partial<HoldingListItem['freshness']> &
  Partial<HoldingValue> & { superclass?: Superclass };

/** For tests: a holding as the list serves it, up to date and worth 100 euros unless told otherwise. */
export function testHolding(
  name: string,
  {
    base = '100',
    native = base,
    currency = 'EUR',
    superclass = 'CASH',
    freshness = 'fresh',
    lastConfirmedOn = '2026-03-01',
    lastPricedOn = null,
    ...rest
  }: TestHoldingOptions = {},
): HoldingListItem {
  return {
    id: name,
    name,
    status: 'ACTIVE',
    type: { label: 'Savings account', side: SUPERCLASS_INFO[superclass].side, superclass },
    quantity: null,
    unit: 'CUR',
    value: { base, baseCurrency: 'EUR', native, currency },
    yourSharePercent: '100',
    yourShareApplies: true,
    expectedReturn: null,
    contributes: true,
    ownValueSuperseded: false,
    sold: false,
    saleReceiptId: null,
    freshness: { freshness, lastConfirmedOn, lastPricedOn },
    unpriced: false,
    livePriced: false,
    account: null,
    ...rest,
  };
}
