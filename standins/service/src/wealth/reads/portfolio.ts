import { findCuratedType } from '@orvelle/wealth/catalog/catalog.ts';
import type { Dec } from '@orvelle/wealth/decimal.ts';
import { GROWTH_RANGES, type GrowthRange, rangeStart } from '@orvelle/wealth/ranges.ts';
import { SUPERCLASS_INFO } from '@orvelle/wealth/vocab/superclasses.ts';
import type { GrowthEntry, PortfolioSummary, SummaryMoney } from '@orvelle/wealth/wire/dashboard.ts';
import { type Book, isRestating } from '../ledger/book.ts';
import { laterOf } from '../ledger/days.ts';
import { type Holding, isActive } from '../ledger/holding.ts';
import { figure, sumKnown } from '../ledger/money.ts';
import { firstDayOf, netWorthOn } from '../ledger/net-worth.ts';
import { awaitsRate, lookThrough, type Stake, signedPart, stakesOn } from '../ledger/worth.ts';
import { estimateIncome } from './income.ts';

export function portfolioOf(book: Book, today: string, now: Date): PortfolioSummary {
  const stakes = stakesOn(book, today);
  const leaves = stakes.flatMap((stake) => lookThrough(stake));
  const awaiting = leaves.filter((stake) => awaitsRate(stake) && !stake.share.isZero());
  const netWorth = sumKnown(stakes.map(signedPart));
  const { rated, perMonth } = estimateIncome(book, stakes);
  const assets = stakes.filter(({ holding }) => holding.side === 'ASSET');
  return {
    asOf: today,
    today,
    baseCurrency: book.baseCurrency,
    netWorth: { base: figure(netWorth) },
    counts: { holdings: book.holdings.filter(isActive).length },
    growth: growthOf(book, today, awaiting.length > 0 ? null : netWorth),
    changeSuspended: awaiting.length > 0,
    restating: isRestating(book, now),
    awaitingCurrencies: [...new Set(awaiting.map(({ holding }) => holding.currency))],
    passiveIncome: rated > 0 ? { perMonth } : null,
    bySuperclass: totalsBy(stakes, ({ type }) => type.superclass),
    bySuperclassLookthrough: totalsBy(
      leaves,
      ({ type }) => findCuratedType(type.slug)?.lookThroughSuperclass ?? type.superclass,
    ),
    byLiquidity: totalsBy(assets, ({ type }) => SUPERCLASS_INFO[type.superclass].liquidity),
  };
}

function totalsBy<Key extends string>(stakes: Stake[], keyOf: (holding: Holding) => Key) {
  const totals: Partial<Record<Key, SummaryMoney>> = {};
  for (const [key, group] of Map.groupBy(stakes, ({ holding }) => keyOf(holding)))
    totals[key] = { base: figure(sumKnown(group.map(({ part }) => part))) };
  return totals;
}

/** What is owned and what is owed, both positive. */
export const sidesOf = (book: Book, today: string) => totalsBy(stakesOn(book, today), ({ side }) => side);

/** A range that is older than the book starts with the book, as its chart does. */
export const startOf = (range: GrowthRange, firstDay: string, today: string) =>
  laterOf(rangeStart(range, today) ?? firstDay, firstDay);

function growthOf(book: Book, today: string, netWorth: Dec | null): GrowthEntry[] {
  const firstDay = firstDayOf(book);
  if (!netWorth || !firstDay || firstDay >= today)
    return GROWTH_RANGES.map((range) => ({ range, from: null, delta: null }));

  const starts = GROWTH_RANGES.map((range) => startOf(range, firstDay, today));
  const atStart = netWorthOn(book, starts.toReversed()).reverse();
  return GROWTH_RANGES.map((range, index) => {
    const from = atStart[index] ?? null;
    return { range, from: figure(from), delta: figure(from && netWorth.minus(from)) };
  });
}
