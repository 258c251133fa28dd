import { addMonths } from '@orvelle/wealth/calendar.ts';
import { findCuratedType } from '@orvelle/wealth/catalog/catalog.ts';
import { type Dec, HUNDRED, pct } from '@orvelle/wealth/decimal.ts';
import { GROWTH_RANGES, rangeStart } from '@orvelle/wealth/ranges.ts';
import type { EvidenceKind } from '@orvelle/wealth/vocab/record.ts';
import type {
  CollateralRow,
  HoldingDetail,
  HoldingRelations,
  ValueReading,
} from '@orvelle/wealth/wire/holdings.ts';
import { type Book, isRestating } from '../ledger/book.ts';
import { daysBetween, earlierOf, laterOf } from '../ledger/days.ts';
import { cadenceOf, lastConfirmedOf } from '../ledger/freshness.ts';
import { type Holding, isActive, isHeldIn } from '../ledger/holding.ts';
import { figure, percentFigure, toMinorUnits } from '../ledger/money.ts';
import { movesByItself } from '../ledger/net-worth.ts';
import { asPercent, ownShareOn } from '../ledger/own-share.ts';
import { type Worth, worthOn } from '../ledger/worth.ts';
import { findInstrument } from '../market/instruments.ts';
import { ledgerRowsOf } from './activity.ts';
import { listItemOf } from './holding-list.ts';
import { incomeEntriesOf, receivedOf } from './income.ts';
import { type Holder, holderParty } from './members.ts';

/**
 * For this long readings are daily, and before that weekly. The chart spaces readings evenly, so a change of
 * pace within one of its ranges would bend the line.
 */
const DAILY_HISTORY_MONTHS = 60;

export function detailOf(
  book: Book,
  holding: Holding,
  holder: Holder,
  today: string,
  now: Date,
): HoldingDetail {
  const worth = worthOn(book, holding, today);
  const { contributes: _, expectedReturn, ...item } = listItemOf(book, worth, today, now);
  const { currency, latest, basis, acquired, account, notOnStatementSince } = holding;
  const money = (amount: Dec) => toMinorUnits(amount, currency);
  const cost = basis.cost && money(basis.cost);
  const instrument = findInstrument(latest.instrument);
  const yearAgo = addMonths(today, -12);
  const income = incomeEntriesOf(holding).filter(({ occurredOn }) => occurredOn > yearAgo);
  return {
    ...item,
    ...relationsOf(book, holding, holder, today),
    type: { ...holding.type, side: holding.side },
    currency,
    instrument: instrument && { name: instrument.name, hasLivePrice: instrument.feed !== null },
    attributes: holding.attributes,
    missing: missingOf(worth),
    acquired: { date: acquired?.occurredOn ?? null, precision: acquired?.precision ?? 'UNKNOWN' },
    costBasis: { total: figure(cost) },
    countedSharePercent: asPercent(ownShareOn(book, holding, today)),
    today,
    restating: isRestating(book, now),
    freshness: { ...item.freshness, ...sourceOfValue(worth, today) },
    facts: {
      gainSinceCost: holding.side === 'ASSET' && isActive(holding) ? gainOf(worth.native, cost) : null,
      isCostOutdated: isActive(holding) && basis.isOutdated,
      income12m: {
        events: income.length,
        total: figure(money(receivedOf(book, holding, income))),
      },
      expectedReturn,
      reinvests: holding.reinvests,
    },
    lots: {
      realisedGain: { known: figure(money(basis.realisedGain)), unknownCount: basis.salesWithoutCost },
    },
    cadence: cadenceOf(book, holding),
    notOnStatement: notOnStatementSince ? { account, since: notOnStatementSince } : null,
    valueHistory: valueHistoryOf(book, holding, today),
    recentActivity: ledgerRowsOf(holding, now),
  };
}

function gainOf(value: Dec | null, cost: Dec | null) {
  if (!value || !cost) return null;
  const gain = value.minus(cost);
  return { amount: figure(gain), percent: percentFigure(cost.gt(0) ? pct(gain, cost) : null) };
}

export function sourceOfValue(
  worth: Worth,
  today: string,
): { lastValuedOn: string | null; evidence: EvidenceKind | null } {
  const { holding, native, quote, isSuperseded } = worth;
  const { valuation } = holding.latest;
  if (quote) return { lastValuedOn: quote.pricedOn, evidence: 'MARKET' };
  if (!native || !(isSuperseded || valuation)) return { lastValuedOn: null, evidence: null };
  if (isSuperseded) return { lastValuedOn: lastConfirmedOf(worth), evidence: 'DERIVED' };
  if (!valuation) return { lastValuedOn: today, evidence: 'DERIVED' };
  return { lastValuedOn: valuation.occurredOn, evidence: valuation.evidence };
}

/** The details still missing. A bank balance or a debt was never bought, so it needs no date and no cost. */
function missingOf({ holding, native }: Worth): string[] {
  const { type, side, acquired, basis, attributes } = holding;
  const wasBought = side === 'ASSET' && type.superclass !== 'CASH';
  const intakeKeys = findCuratedType(type.slug)?.intakeFacts.map(({ key }) => key) ?? [];
  return [
    ...(native ? [] : ['value']),
    ...(wasBought && !acquired ? ['acquired_on'] : []),
    ...(wasBought && !basis.cost ? ['cost_basis'] : []),
    ...intakeKeys.filter((key) => !attributes[key]),
  ];
}

/**
 * A reading for each entry that changed the value, and one for the first day of each range. The interface measures a
 * change from the first reading in its range, which would else be what the first entry there has left. A value that
 * moves by itself also gets daily readings, and weekly ones further back.
 */
function valueHistoryOf(book: Book, holding: Holding, today: string): ValueReading[] {
  const { positions, latest, firstValuedOn, currency } = holding;
  const last = latest.exit?.occurredOn ?? today;
  const moves = positions.filter(({ entry }) => entry.stated || entry.delta);
  const days = [
    ...moves.map(({ entry }) => entry.occurredOn),
    ...GROWTH_RANGES.flatMap((range) => rangeStart(range, today) ?? []),
  ];
  if (movesByItself(book, holding)) {
    const first = firstValuedOn ?? positions[0]!.entry.occurredOn;
    const dailyFrom = laterOf(first, addMonths(today, -DAILY_HISTORY_MONTHS));
    days.push(...daysBetween(first, earlierOf(dailyFrom, last), 7), ...daysBetween(dailyFrom, last));
  }
  return [...new Set(days)].sort().flatMap((date) => {
    const { native } = worthOn(book, holding, date);
    return native && date <= last ? { date, value: figure(native), currency } : [];
  });
}

function relationsOf(book: Book, holding: Holding, holder: Holder, today: string): HoldingRelations {
  const pledge = ({ id, name }: Holding, debt: Holding): CollateralRow => ({
    id,
    name,
    sharePct: figure(HUNDRED.div(debt.securedBy.length).toDecimalPlaces(4)),
  });
  const debts = book.holdings.filter((debt) => isActive(debt) && debt.securedBy.includes(holding.id));
  const { id: partyId, label } = holderParty(holder);
  return {
    children: book
      .childrenOf(holding)
      .filter((child) => isHeldIn(holding, child, today))
      .map(({ id, name }) => ({ id, name })),
    parent: holding.parentId ? { id: holding.parentId } : null,
    collateral: {
      securedBy: holding.securedBy.map((id) => pledge(book.find(id)!, holding)),
      secures: debts.map((debt) => pledge(debt, debt)),
    },
    // No write of this service pairs two holdings.
    counterparty: null,
    ownership: [{ partyId, label, sharePct: holding.sharePercent }],
  };
}
