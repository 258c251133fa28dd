import { type DecimalString, dec, sumDecimals, toDecimalString } from '@orvelle/wealth/decimal.ts';
import { SIDES, type Side } from '@orvelle/wealth/vocab/record.ts';
import type { Superclass } from '@orvelle/wealth/vocab/superclasses.ts';
import { awaitingRateCurrencies, countsInTotals, type HoldingListRow, ownedBase } from './list-row.ts';

export interface SuperclassGroup {
  side: Side;
  superclass: Superclass;
  /** Of all its rows, counted in the sums or not. */
  count: number;
  subtotal: DecimalString;
  /** False when rows count and not one of them has a base value: the subtotal is then no figure to show. */
  hasKnownValue: boolean;
  awaitingCurrencies: string[];
  rows: HoldingListRow[];
}

/** In the base currency, unrounded. What is owed is a positive amount. */
export interface HoldingsTotals {
  assets: DecimalString;
  liabilities: DecimalString;
  net: DecimalString;
}

const rowsOf = (rows: readonly HoldingListRow[], side: Side) => rows.filter((row) => row.type.side === side);

const sumOf = (counted: HoldingListRow[]) => sumDecimals(counted.map(ownedBase));

function groupOf(side: Side, superclass: Superclass, rows: HoldingListRow[]): SuperclassGroup {
  const counted = rows.filter(countsInTotals);
  return {
    side,
    superclass,
    count: rows.length,
    subtotal: toDecimalString(sumOf(counted)),
    hasKnownValue: counted.length === 0 || counted.some((row) => row.value.base !== null),
    awaitingCurrencies: awaitingRateCurrencies(counted),
    rows,
  };
}

/** Assets first, and on each side the largest group. Rows keep the order they are given in. */
export function groupHoldings(rows: readonly HoldingListRow[]): SuperclassGroup[] {
  return SIDES.flatMap((side) =>
    [...Map.groupBy(rowsOf(rows, side), (row) => row.type.superclass)]
      .map(([superclass, bucket]) => groupOf(side, superclass, bucket))
      .sort((a, b) => dec(b.subtotal).cmp(a.subtotal)),
  );
}

export function holdingsTotals(rows: readonly HoldingListRow[]): HoldingsTotals {
  const counted = rows.filter(countsInTotals);
  const assets = sumOf(rowsOf(counted, 'ASSET'));
  const liabilities = sumOf(rowsOf(counted, 'LIABILITY'));
  return {
    assets: toDecimalString(assets),
    liabilities: toDecimalString(liabilities),
    net: toDecimalString(assets.minus(liabilities)),
  };
}
