import { wholeDays } from '@orvelle/wealth/calendar.ts';
import { dec } from '@orvelle/wealth/decimal.ts';
import { GROWTH_RANGES, RANGE_STEP_DAYS } from '@orvelle/wealth/ranges.ts';
import type { PortfolioSummary } from '@orvelle/wealth/wire/dashboard.ts';
import { z } from 'zod';
import type { Book } from '../../wealth/ledger/book.ts';
import { earlierOf, laterOf } from '../../wealth/ledger/days.ts';
import { figure } from '../../wealth/ledger/money.ts';
import { firstDayOf } from '../../wealth/ledger/net-worth.ts';
import { portfolioOf, sidesOf, startOf } from '../../wealth/reads/portfolio.ts';
import { seriesOf } from '../../wealth/reads/series.ts';
import { day } from '../../wealth/routes/fields.ts';
import { InvalidInput } from '../read-input.ts';
import { readingTool } from '../tool.ts';
import { getStartedOn } from './get-started.ts';

/** A model reads every point, and a transcript keeps only so much of an answer for its widget. */
const MAX_POINTS = 120;

export const wealthPortfolio = readingTool({
  name: 'wealth_portfolio',
  description:
    "Today's net worth, what is owned and owed, the allocation, and the change over each period. What is in " +
    'awaitingCurrencies is not counted yet.',
  input: {},
  read(call) {
    const book = call.book();
    const { today: _, ...portfolio } = portfolioOf(book, call.today, call.clock.now());
    const { ASSET = { base: '0' }, LIABILITY = { base: '0' } } = sidesOf(book, call.today);
    return {
      ...portfolio,
      totalAssets: ASSET,
      totalLiabilities: LIABILITY,
      growth: datedGrowth(book, portfolio),
      ...getStartedOn(book),
    };
  },
});

function datedGrowth(book: Book, { growth, asOf, netWorth }: Omit<PortfolioSummary, 'today'>) {
  const firstDay = firstDayOf(book);
  if (!firstDay || netWorth.base === null) return [];
  if (firstDay >= asOf) return [{ range: 'ALL', fromDate: asOf, from: netWorth.base, delta: '0' }];
  return growth
    .filter(({ delta }) => delta !== null)
    .map((entry) => ({ ...entry, fromDate: startOf(entry.range, firstDay, asOf) }));
}

export const wealthHistory = readingTool({
  name: 'wealth_history',
  description: 'Net worth over time. Its change includes money paid in and taken out, so it is not a return.',
  input: {
    period: z.enum(GROWTH_RANGES).optional().describe('1Y when left out.'),
    from: day.optional().describe('In place of period.'),
    to: day.optional().describe('Today when left out.'),
  },
  read(call, asked) {
    if (asked.period && (asked.from || asked.to))
      throw new InvalidInput('give period, or from and to, not both.');
    const book = call.book();
    // "Since the first" is asked on the first too, also where that day begins before the service's own.
    const today = laterOf(call.today, call.localToday);
    const to = earlierOf(asked.to ?? today, today);
    if (asked.from && asked.from > to) throw new InvalidInput('the window ends before it begins.');

    const period = asked.from || asked.to ? undefined : (asked.period ?? '1Y');
    const firstDay = earlierOf(firstDayOf(book) ?? to, to);
    const from = asked.from ? laterOf(asked.from, firstDay) : startOf(period ?? '1Y', firstDay, to);
    const step = Math.max(period ? RANGE_STEP_DAYS[period] : 1, Math.ceil(wholeDays(from, to) / MAX_POINTS));
    const { points, restating } = seriesOf(book, { from, to, step }, call.clock.now());
    const [start, end] = [points[0]?.netWorth, points.at(-1)?.netWorth];
    return {
      baseCurrency: book.baseCurrency,
      range: { from, to, period },
      change: start && end ? figure(dec(end).minus(start)) : null,
      netWorth: { points, restating },
      ...getStartedOn(book),
    };
  },
});
