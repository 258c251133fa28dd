import { type Dec, ZERO } from '@orvelle/wealth/decimal.ts';
import { ownedPart } from '@orvelle/wealth/share.ts';
import type { HoldingListItem } from '@orvelle/wealth/wire/holdings.ts';

/** A holding as the rules of the list read it, with the fields of its freshness beside its own. */
export type HoldingListRow = Omit<HoldingListItem, 'freshness'> &
  HoldingListItem['freshness'] & {
    /** The reader's part in the base currency, zero when unknown. The list applies the share only here. */
    ownedBase: Dec;
  };

/** Copies field by field, since thousands of spread copies are markedly slower to make and to read. */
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
    ownedBase: value.base == null ? ZERO : ownedPart(value.base, yourSharePercent),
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

/**
 * Works something out once for each row, since every key press in the search goes over all of them. That is
 * safe because rows are never changed.
 */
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

/** Whether the holding has a value that no rate has converted into the base currency yet. */
export const awaitsRate = ({ value }: HoldingListRow) => value.base == null && value.native != null;

export const awaitingRateCurrencies = (rows: readonly HoldingListRow[]): string[] => [
  ...new Set(rows.filter(awaitsRate).map((row) => row.value.currency)),
];
