import { dec, toDecimalString } from '@orvelle/wealth/decimal.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readQuery } from '../read-request.ts';
import type { Deps, ServiceEnv } from '../request-context.ts';
import { listOf, pageQuery, sortFields } from './lists.ts';

const SORT_COLUMNS = {
  createdAt: 'entry.created_at',
  type: 'entry.type',
  amount: 'CAST(entry.amount AS REAL)',
  // Only people hold a balance: a workspace draws on its owner's.
  entityType: "'user'",
};

const listQuery = pageQuery.extend({
  type: z
    .enum(['credit_purchase', 'credit_usage', 'credit_adjustment', 'recurring_credits', 'refund'])
    .optional(),
  entityId: z.string().optional(),
  entityType: z.enum(['user', 'organization']).optional(),
  ...sortFields(['createdAt', 'type', 'amount', 'entityType']),
});

/** The ledger that the balances are summed from, over all accounts. */
export function billingLogRoutes({ database }: Deps) {
  return new Hono<ServiceEnv>().get('/', (c) => {
    const query = readQuery(c, listQuery);
    const { sortBy, sortOrder } = query;
    const byTime = sortBy === 'createdAt' ? sortOrder : 'desc';
    const { rows, total } = listOf<Record<'amount' | 'creditsAfter', string>>(
      database,
      {
        select: `entry.id, entry.created_at AS createdAt, 'user' AS entityType, entry.user_id AS entityId,
          user.name AS entityName, user.image AS entityImage, user.email AS entityEmail, entry.type, entry.amount,
          entry.credits_after AS creditsAfter, entry.source, entry.description, entry.invoice_id AS stripeInvoiceId`,
        from: 'credit_entry AS entry LEFT JOIN user ON user.id = entry.user_id',
        where: [
          ['entry.type = ?', query.type],
          ['entry.user_id = ?', query.entityId],
          ["'user' = ?", query.entityType],
        ],
        orderBy: `${sortBy ? `${SORT_COLUMNS[sortBy]} ${sortOrder},` : ''}
          entry.created_at ${byTime}, entry.sequence ${byTime}`,
      },
      query,
    );
    const logs = rows.map((row) => ({
      ...row,
      creditsBefore: toDecimalString(dec(row.creditsAfter).minus(dec(row.amount))),
      polarOrderId: null,
      metadata: null,
    }));
    return c.json({ logs, total });
  });
}
