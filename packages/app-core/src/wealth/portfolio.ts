// What the dashboard asks about a summary, and what it takes from one.
import type { DecimalString } from '@orvelle/wealth/decimal.ts';
import { type GrowthRange, RANGE_STEP_DAYS, rangeStart } from '@orvelle/wealth/ranges.ts';
import type { PortfolioSummary, SeriesQuery, SummaryMoney } from '@orvelle/wealth/wire/dashboard.ts';
import type { AmountsByKey } from './shape.ts';

/** The route wants both ends of a window, so all time starts on a day that no book predates. */
const ALL_TIME_START = '1970-01-01';

export function seriesQuery(range: GrowthRange, asOf: string): SeriesQuery {
  return { from: rangeStart(range, asOf) ?? ALL_TIME_START, to: asOf, step: String(RANGE_STEP_DAYS[range]) };
}

export interface RangeChange {
  start?: DecimalString | null;
  delta: DecimalString;
}

/** Null when the range cannot be compared. */
export function changeOver({ growth }: PortfolioSummary, range: GrowthRange): RangeChange | null {
  const entry = growth.find((candidate) => candidate.range === range);
  return entry?.delta == null ? null : { start: entry.from, delta: entry.delta };
}

/** A total that waits for a rate is left out, never taken as zero. */
export function knownAmounts(totals: Partial<Record<string, SummaryMoney>>): AmountsByKey {
  return Object.fromEntries(
    Object.entries(totals).flatMap(([key, total]) => (total?.base == null ? [] : [[key, total.base]])),
  );
}
