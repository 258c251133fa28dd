import { type Dec, type DecimalString, toDecimalString, ZERO } from '@orvelle/wealth/decimal.ts';
import { ownedPart } from '@orvelle/wealth/share.ts';
import type { HoldingListItem } from '@orvelle/wealth/wire/holdings.ts';

/** A holding as the list's rules read it: flat, and without what only its menu needs. */
export type HoldingListRow = Omit<HoldingListItem, 'status' | 'saleReceiptId' | 'freshness'> &
  HoldingListItem['freshness'];

export function toListRow(item: HoldingListItem): HoldingListRow {
  return {
    id: item.id,
    name: item.name,
    type: item.type,
    quantity: item.quantity,
    unit: item.unit,
    value: item.value,
    yourSharePercent: item.yourSharePercent,
    yourShareApplies: item.yourShareApplies,
    expectedReturn: item.expectedReturn,
    contributes: item.contributes,
    ownValueSuperseded: item.ownValueSuperseded,
    sold: item.sold,
    unpriced: item.unpriced,
    livePriced: item.livePriced,
    account: item.account,
    freshness: item.freshness.freshness,
    lastConfirmedOn: item.freshness.lastConfirmedOn,
    lastPricedOn: item.freshness.lastPricedOn,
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

/** The reader's part of the row in the base currency: the only place where the list applies the share. */
export const ownedBase = oncePerRow(
  ({ value, yourSharePercent }: HoldingListRow): Dec =>
    value.base === null ? ZERO : ownedPart(value.base, yourSharePercent),
);

export const baseOf = (row: HoldingListRow): DecimalString => toDecimalString(ownedBase(row));

export const countsInTotals = (row: HoldingListRow) => row.contributes;

/** It has a value, only not yet in the base currency. */
export const awaitsRate = ({ value }: HoldingListRow) => value.base === null && value.native !== null;

export const awaitingRateCurrencies = (rows: readonly HoldingListRow[]): string[] => [
  ...new Set(rows.filter(awaitsRate).map((row) => row.value.currency)),
];
