import type { IncompleteBank } from '@orvelle/wealth/wire/dashboard.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readQuery } from '../../read-request.ts';
import type { ServiceEnv } from '../../request-context.ts';
import type { Book } from '../ledger/book.ts';
import { recentOf } from '../reads/activity.ts';
import { incompleteOf } from '../reads/incomplete.ts';
import { investmentsOf } from '../reads/investments.ts';
import { portfolioOf } from '../reads/portfolio.ts';
import { seriesOf } from '../reads/series.ts';
import { day, limit } from './fields.ts';
import type { Ledger } from './ledger-access.ts';

const ordered = ({ from, to }: { from?: string; to?: string }) => !from || !to || from <= to;
const BACKWARDS = 'The window ends before it begins.';

const limited = z.object({ limit: limit(20, 200) });
const seriesQuery = z.object({ from: day, to: day, step: limit(1, 366) }).refine(ordered, BACKWARDS);
const investmentsQuery = z.object({ from: day.optional(), to: day.optional() }).refine(ordered, BACKWARDS);

export type BankNeeds = (workspaceId: string) => IncompleteBank[];

/** The figures over the whole book. */
export function dashboardRoutes({ bookOf, todayOf, clock }: Ledger, bankNeeds: BankNeeds) {
  const { now } = clock;
  /**
   * The last day of a window. Devices ask up to the day in UTC, which means up to now. No window reaches past
   * that: the day of a device in another time zone may be ahead.
   */
  const endOf = (book: Book, to = clock.today()) => (to < clock.today() ? to : todayOf(book));

  return new Hono<ServiceEnv>()
    .get('/portfolio', (c) => {
      const book = bookOf(c);
      return c.json(portfolioOf(book, todayOf(book), now()));
    })
    .get('/series', (c) => {
      const book = bookOf(c);
      const window = readQuery(c, seriesQuery);
      return c.json(seriesOf(book, { ...window, to: endOf(book, window.to) }, now()));
    })
    .get('/incomplete', (c) => {
      const book = bookOf(c);
      return c.json({
        ...incompleteOf(book, todayOf(book), readQuery(c, limited).limit),
        banks: bankNeeds(c.var.workspace.id),
      });
    })
    .get('/recent', (c) => c.json(recentOf(bookOf(c), readQuery(c, limited).limit, now())))
    .get('/investments', (c) => {
      const book = bookOf(c);
      const { from, to } = readQuery(c, investmentsQuery);
      return c.json(investmentsOf(book, { from, to: endOf(book, to) }, todayOf(book)));
    });
}
