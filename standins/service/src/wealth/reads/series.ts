import type { FirstRecorded, NetWorthSeries } from '@orvelle/wealth/wire/dashboard.ts';
import { type Book, isRestating } from '../ledger/book.ts';
import { compareDays, daysBetween, laterOf } from '../ledger/days.ts';
import { figure } from '../ledger/money.ts';
import { firstDayOf, netWorthOn } from '../ledger/net-worth.ts';

const MAX_NAMES = 10;

export function seriesOf(
  book: Book,
  window: { from: string; to: string; step: number },
  now: Date,
): NetWorthSeries {
  const { from, to, step } = window;
  const firstDay = firstDayOf(book);
  const days = firstDay ? daysBetween(laterOf(from, firstDay), to, step) : [];
  return {
    points: netWorthOn(book, days).map((netWorth, index) => ({
      date: days[index]!,
      netWorth: figure(netWorth),
    })),
    firstRecorded: firstRecorded(book, from, to),
    restating: isRestating(book, now),
  };
}

function firstRecorded({ holdings }: Book, from: string, to: string): FirstRecorded[] {
  const found: FirstRecorded[] = [];
  for (const [date, group] of Map.groupBy(holdings, ({ firstValuedOn }) => firstValuedOn)) {
    if (!date || date < from || date > to) continue;
    found.push({ date, count: group.length, names: group.slice(0, MAX_NAMES).map(({ name }) => name) });
  }
  return found.sort((a, b) => compareDays(a.date, b.date));
}
