import { wholeDays } from '@orvelle/wealth/calendar.ts';
import { type Dec, dec, sumDecimals, ZERO } from '@orvelle/wealth/decimal.ts';
import type { InvestmentsSummary, ReceivedIncome } from '@orvelle/wealth/wire/investments.ts';
import type { Book } from '../ledger/book.ts';
import { daysBetween } from '../ledger/days.ts';
import type { Entry } from '../ledger/entry.ts';
import { isEarned } from '../ledger/explained-balance.ts';
import type { Holding } from '../ledger/holding.ts';
import { figure, toMinorUnits } from '../ledger/money.ts';
import { ownShareOn, shareOrWhole } from '../ledger/own-share.ts';
import { lookThrough, type Stake } from '../ledger/worth.ts';
import { convert } from '../market/exchange-rates.ts';

const MAX_DAILY_WINDOW_DAYS = 45;
const MAX_WEEKLY_WINDOW_DAYS = 100;

/** Only a rate that the reader stated counts as income to expect, not an estimated one. */
export const hasStatedRate = ({ rate }: Holding) => rate?.source === 'STATED';

/** The assets that can carry a rate. A wrapper with a rate speaks for all that is inside it. */
export const earnersIn = (stakes: Stake[]): Stake[] =>
  stakes
    .flatMap((stake) => lookThrough(stake, hasStatedRate))
    .filter(({ holding }) => holding.side === 'ASSET');

export const yearlyIncomeOf = (earners: Stake[]): Dec =>
  sumDecimals(
    earners.flatMap(({ holding, part }) =>
      part && hasStatedRate(holding) ? part.times(holding.rate!.percent).div(100) : [],
    ),
  );

export function estimateIncome(book: Book, stakes: Stake[]): InvestmentsSummary['estimatedIncome'] {
  const rated = earnersIn(stakes).filter(({ holding }) => hasStatedRate(holding));
  const perYear = yearlyIncomeOf(rated);
  return {
    perMonth: figure(toMinorUnits(perYear.div(12), book.baseCurrency)),
    perYear: figure(toMinorUnits(perYear, book.baseCurrency)),
    rated: rated.length,
  };
}

type IncomeEntry = Entry & { amount: string };

export function incomeEntriesOf({ side, entries }: Holding) {
  return entries.filter((entry): entry is IncomeEntry => side === 'ASSET' && isEarned(entry));
}

/** The reader's part of an entry's money, unrounded, in the base currency at that day's rate. */
export function ownPartOf(book: Book, holding: Holding, entry: Entry): Dec | null {
  const { amount, forPercent = '100', occurredOn } = entry;
  const told = amount ? convert(dec(amount), holding.currency, book.baseCurrency, occurredOn) : null;
  if (!told || dec(forPercent).isZero()) return told && ZERO;
  const share = ownShareOn(book, holding, occurredOn);
  return told.times(share).times(100).div(forPercent);
}

/**
 * The reader's part of a payment. One that was told as their part is what they received, and stays so when
 * their share changes later.
 */
const partOfPayment = (amount: Dec, { forPercent = '100' }: IncomeEntry, share: Dec): Dec =>
  amount.times(dec(forPercent).lt(100) ? 1 : share);

/**
 * What the reader received, in the holding's own currency. On a holding that is not theirs at all it is the
 * whole amount, as it was typed.
 */
export const receivedOf = (book: Book, holding: Holding, entries: IncomeEntry[]): Dec =>
  sumDecimals(
    entries.map((entry) => {
      const amount = toMinorUnits(dec(entry.amount), holding.currency);
      return partOfPayment(amount, entry, shareOrWhole(ownShareOn(book, holding, entry.occurredOn)));
    }),
  );

export interface Payment {
  holding: Holding;
  day: string;
  /** Null when it cannot be converted. */
  amount: Dec | null;
}

export function paymentsIn(book: Book, from: string, to: string): Payment[] {
  return book.holdings.flatMap((holding) =>
    incomeEntriesOf(holding)
      .filter(({ occurredOn }) => occurredOn >= from && occurredOn <= to)
      .map((entry) => {
        const day = entry.occurredOn;
        const amount = convert(dec(entry.amount), holding.currency, book.baseCurrency, day);
        return {
          holding,
          day,
          amount: amount && partOfPayment(amount, entry, ownShareOn(book, holding, day)),
        };
      }),
  );
}

export const totalOf = (payments: Payment[] = []) =>
  sumDecimals(payments.flatMap(({ amount }) => amount ?? []));

export function receivedIncome(payments: Payment[], from: string, to: string): ReceivedIncome {
  const days = daysBetween(from, to);
  const bucketOf = (day: string) => {
    if (days.length <= MAX_DAILY_WINDOW_DAYS) return day;
    if (days.length > MAX_WEEKLY_WINDOW_DAYS) return `${day.slice(0, 7)}-01`;
    return days[Math.floor(wholeDays(from, day) / 7) * 7]!;
  };
  const counted = payments.filter(({ amount }) => amount);
  const byBucket = Map.groupBy(counted, ({ day }) => bucketOf(day));
  return {
    points: [...new Set(days.map(bucketOf))].map((date) => ({
      date,
      amount: figure(totalOf(byBucket.get(date))),
    })),
    total: figure(totalOf(counted)),
    events: counted.length,
    droppedEvents: payments.length - counted.length,
  };
}
