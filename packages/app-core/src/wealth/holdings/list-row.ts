import { type Dec, ZERO } from '@orvelle/wealth/decimal.ts';
import { ownedPart } from '@orvelle/wealth/share.ts';
import type { HoldingListItem } from '@orvelle/wealth/wire/holdings.ts';

/** A holding as the list's rules read it, with its freshness laid flat. */
export type HoldingListRow = Omit<HoldingListItem, 'freshness'> &
  HoldingListItem['freshness'] & {
    /** The reader's part in the base currency, zero when unknown: the only place where the list applies the share. */
    ownedBase: Dec;
  };

/** Field by field: thousands of spread copies are markedly slower to make and to read. */
export function toListRow(item: HoldingListItem): HoldingListRow {
  const { value, yourSharePercent, freshness } = item;
  return {
    id: item.id,
    name: item.name,
    status: item.status,
    type: item.type,
    quantity: item.quantity,
    unit: item.unit,
    value,
    yourSharePercent,
    yourShareApplies: item.yourShareApplies,
    ownedBase: value.base === null ? ZERO : ownedPart(value.base, yourSharePercent),
    expectedReturn: item.expectedReturn,
    contributes: item.contributes,
    ownValueSuperseded: item.ownValueSuperseded,
    sold: item.sold,
    saleReceiptId: item.saleReceiptId,
    unpriced: item.unpriced,
    livePriced: item.livePriced,
    account: item.account,
    freshness: freshness.freshness,
    lastConfirmedOn: freshness.lastConfirmedOn,
    lastPricedOn: freshness.lastPricedOn,
  };
}

/** Works a thing out once for each row. Rows are never changed, and every key press goes over all of them. */
export function oncePerRow<Row extends object, Value>(derive: (row: Row) => Value) {
  const derived = new WeakMap<Row, Value>();
  return (row: Row): Value => {
    let value = derived.get(row);
    if (value === undefined) {
      value = derive(row);
      derived.set(row, value);
    }
    return value;
  };
}

export const baseOf = (row: HoldingListRow): Dec => row.ownedBase;

export const countsInTotals = (row: HoldingListRow) => row.contributes;

/** It has a value, only not yet in the base currency. */
export const awaitsRate = ({ value }: HoldingListRow) => value.base === null && value.native !== null;

export const awaitingRateCurrencies = (rows: readonly HoldingListRow[]): string[] => [
  ...new Set(rows.filter(awaitsRate).map((row) => row.value.currency)),
];
