import { wealthConfig } from '@orvelle/config/wealth.ts';
import { addDays, addMonths, wholeDays } from '@orvelle/wealth/calendar.ts';
import type { Dec } from '@orvelle/wealth/decimal.ts';
import type { Superclass } from '@orvelle/wealth/vocab/superclasses.ts';
import { membershipsOf } from '../auth/memberships.ts';
import type { Database } from '../database.ts';
import { type Book, DEFAULT_SETUP, openBook } from '../wealth/ledger/book.ts';
import { laterOf } from '../wealth/ledger/days.ts';
import { firstDayOf, netWorthOn } from '../wealth/ledger/net-worth.ts';
import { signedPart, stakesOn } from '../wealth/ledger/worth.ts';
import { convert } from '../wealth/market/exchange-rates.ts';
import { priceOnCurve } from '../wealth/market/price-curve.ts';
import type { Ledger } from '../wealth/routes/ledger-access.ts';
import { neighbourOf } from './neighbours.ts';
import type { Profile } from './social-store.ts';

const NEIGHBOUR_HISTORY_MONTHS = 18;

/** A person's own figures in US dollars, whatever they share of them. */
export interface Figures {
  today: string;
  firstDay: string | null;
  /** `days` must be in ascending order. */
  netWorthOn(days: string[]): (Dec | null)[];
  /** A debt is negative. */
  holdings(): { name: string; superclass: Superclass; value: Dec | null }[];
  /** Each as "2026-08". */
  monthsRecorded(): Set<string>;
}

/** Only the Personal workspace counts: a shared one holds other people's money too. */
export function figuresOf(database: Database, ledger: Ledger, { id, hasAccount }: Profile): Figures {
  if (!hasAccount) return inventedFigures(id, ledger.clock.today());
  const personal = membershipsOf(database, id).find(({ isPersonal }) => isPersonal);
  const book = personal ? ledger.store.book(personal.id) : openBook(DEFAULT_SETUP, []);
  return bookFigures(book, ledger.todayOf(book));
}

function bookFigures(book: Book, today: string): Figures {
  const inDollars = (amount: Dec | null, day: string) => convert(amount, book.baseCurrency, 'USD', day);
  return {
    today,
    firstDay: firstDayOf(book),
    netWorthOn: (days) => netWorthOn(book, days).map((amount, index) => inDollars(amount, days[index]!)),
    holdings: () =>
      stakesOn(book, today).map((stake) => ({
        name: stake.holding.name,
        superclass: stake.holding.type.superclass,
        value: inDollars(signedPart(stake), today),
      })),
    monthsRecorded: () =>
      new Set(
        book.holdings.flatMap(({ positions }) => positions.map(({ entry }) => entry.occurredOn.slice(0, 7))),
      ),
  };
}

function inventedFigures(id: string, today: string): Figures {
  const worthOn = (day: string) => priceOnCurve(id, neighbourOf(id).curve, day);
  return {
    today,
    firstDay: addMonths(today, -NEIGHBOUR_HISTORY_MONTHS),
    netWorthOn: (days) => days.map(worthOn),
    holdings: () => [{ name: 'Index funds', superclass: 'FUND', value: worthOn(today) }],
    monthsRecorded: () => new Set(),
  };
}

export const netWorthNow = (figures: Figures) =>
  figures.firstDay ? (figures.netWorthOn([figures.today])[0] ?? null) : null;

/** In percent, to one decimal. A span that is older than the books starts with them. */
export function changeBetween(figures: Figures, from: string, to: string): Dec | null {
  if (!figures.firstDay || figures.firstDay > to) return null;
  const [start, end] = figures.netWorthOn([laterOf(from, figures.firstDay), to]);
  return start?.gt(0) && end ? end.minus(start).div(start).times(100).toDecimalPlaces(1) : null;
}

/** Null for books that are too young to be compared. */
export function changeOver(figures: Figures, days: number): Dec | null {
  const { firstDay, today } = figures;
  if (!firstDay || wholeDays(firstDay, today) < wealthConfig.social.growthMinHistoryDays) return null;
  return changeBetween(figures, addDays(today, -days), today);
}
