import { type Dec, type DecimalString, dec, sumDecimals, toDecimalString } from '@orvelle/wealth/decimal.ts';
import { SIDES, type Side } from '@orvelle/wealth/vocab/record.ts';
import type { Superclass } from '@orvelle/wealth/vocab/superclasses.ts';
import { awaitingRateCurrencies, baseOf, countsInTotals, type HoldingListRow } from './list-row.ts';

export interface SuperclassGroup {
  side: Side;
  superclass: Superclass;
  /** Counts all rows of the group, also those that the sums leave out. */
  count: number;
  subtotal: DecimalString;
  /**
   * False if rows count towards the subtotal and not one of them has a base value. The subtotal is then zero,
   * and no figure to show.
   */
  hasKnownValue: boolean;
  awaitingCurrencies: string[];
  rows: HoldingListRow[];
}

/** In the base currency, unrounded. What is owed is a positive amount. Null where no value is known. */
export interface HoldingsTotals {
  assets: DecimalString | null;
  liabilities: DecimalString | null;
  net: DecimalString | null;
}

const hasKnownValue = (counted: readonly HoldingListRow[]) =>
  counted.length === 0 || counted.some((row) => row.value.base != null);

function groupOf(side: Side, superclass: Superclass, rows: HoldingListRow[]): SuperclassGroup {
  const counted = rows.filter(countsInTotals);
  return {
    side,
    superclass,
    count: rows.length,
    subtotal: toDecimalString(sumDecimals(counted.map(baseOf))),
    hasKnownValue: hasKnownValue(counted),
    awaitingCurrencies: awaitingRateCurrencies(counted),
    rows,
  };
}

/** Assets first, and on each side the largest group. Rows keep the order they are given in. */
export function groupHoldings(rows: readonly HoldingListRow[]): SuperclassGroup[] {
  return SIDES.flatMap((side) => {
    const ofSide = rows.filter((row) => row.type.side === side);
    return [...Map.groupBy(ofSide, (row) => row.type.superclass)]
      .map(([superclass, bucket]) => groupOf(side, superclass, bucket))
      .sort((a, b) => dec(b.subtotal).cmp(a.subtotal));
  });
}

/** Subtotals are exact, so their sum is that of the rows, which need not be added up a second time. */
export function holdingsTotals(groups: readonly SuperclassGroup[]): HoldingsTotals {
  const assets = groups.filter((group) => group.side === 'ASSET');
  const liabilities = groups.filter((group) => group.side === 'LIABILITY');
  return {
    assets: stated(sumOf(assets), assets),
    liabilities: stated(sumOf(liabilities), liabilities),
    net: stated(sumOf(assets).minus(sumOf(liabilities)), groups),
  };
}

const sumOf = (groups: readonly SuperclassGroup[]) => sumDecimals(groups.map((group) => group.subtotal));

/** The sum, or null if it is zero only because no value is known. */
function stated(sum: Dec, groups: readonly SuperclassGroup[]): DecimalString | null {
  const isKnown = !sum.isZero() || hasKnownValue(groups.flatMap(({ rows }) => rows.filter(countsInTotals)));
  return isKnown ? toDecimalString(sum) : null;
}
