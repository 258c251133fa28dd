import { HOLDING_STATUSES } from '@orvelle/wealth/vocab/record.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readQuery } from '../../read-request.ts';
import type { ServiceEnv } from '../../request-context.ts';
import { detailOf } from '../reads/holding-detail.ts';
import { listPageOf, searchIn } from '../reads/holding-list.ts';
import { holdingIn } from '../writes/desk.ts';
import { limit } from './fields.ts';
import type { Ledger } from './ledger-access.ts';

const listQuery = z.object({
  status: z.enum(HOLDING_STATUSES).default('ACTIVE'),
  limit: limit(500, 500),
  cursor: z.coerce.number().int().default(0),
});
const searchQuery = z.object({ q: z.string().trim().min(2) });

export function holdingRoutes({ bookOf, todayOf, holderOf, clock: { now } }: Ledger) {
  return new Hono<ServiceEnv>()
    .get('/holdings', (c) => {
      const book = bookOf(c);
      return c.json(listPageOf(book, todayOf(book), now(), readQuery(c, listQuery)));
    })
    .get('/holdings/:id', (c) => {
      const book = bookOf(c);
      return c.json(detailOf(book, holdingIn(book, c.req.param('id')), holderOf(c), todayOf(book), now()));
    })
    .get('/search', (c) => {
      const book = bookOf(c);
      return c.json(searchIn(book, todayOf(book), readQuery(c, searchQuery).q));
    });
}
