import { baseOf, type HoldingListRow } from './list-row.ts';

export const SORTS = ['VALUE', 'LAST_VALUED'] as const;
export type HoldingListSort = (typeof SORTS)[number];

/** Largest part first. An unknown value is not zero: it comes after every known one. */
function byValue(a: HoldingListRow, b: HoldingListRow) {
  return Number(a.value.base == null) - Number(b.value.base == null) || baseOf(b).cmp(baseOf(a));
}

/** Oldest first, and never confirmed is older than any day. */
function byLastValued(a: HoldingListRow, b: HoldingListRow) {
  const first = a.lastConfirmedOn ?? '';
  const second = b.lastConfirmedOn ?? '';
  return Number(first > second) - Number(first < second);
}

/** Rows of equal rank stay in the service's order. */
export const sortHoldings = (rows: readonly HoldingListRow[], sort: HoldingListSort) =>
  rows.toSorted(sort === 'VALUE' ? byValue : byLastValued);
