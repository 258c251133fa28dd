import { formatBillingCredits } from '@orvelle/utils/helpers/credits.ts';
import { MAX_CREDIT_DECIMALS } from '@orvelle/utils/helpers/rounding.ts';
import { type Dec, dec, toDecimalString } from '@orvelle/wealth/decimal.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readJson, readQuery } from '../read-request.ts';
import type { ServiceEnv } from '../request-context.ts';
import type { AdminDeps } from './admin-deps.ts';
import { assetsOf } from './assets.ts';
import { bulkIds, contains, pageQuery, searchFields, sortFields } from './lists.ts';
import { noSuchAccount } from './operators.ts';
import { operatorAuditAct, REFUSED_REMOVALS, removeAccount } from './removals.ts';
import { FIGURES, figureOf, storedUsers, userRowOf } from './user-rows.ts';

/** Up to this balance, a JSON number still carries all six decimals. */
const MAX_BALANCE = 1_000_000_000;

const listQuery = pageQuery.extend({
  ...searchFields(['email', 'name']),
  ...sortFields(FIGURES),
  filterField: z.literal('banned').optional(),
  filterOperator: z.literal('eq').optional(),
  filterValue: z.enum(['true', 'false']).optional(),
  role: z.enum(['user', 'admin']).optional(),
});

const balanceBody = z.strictObject({
  credits: z
    .number()
    .min(0)
    .max(MAX_BALANCE)
    .transform((credits) => dec(credits.toString()))
    .refine(
      (credits) => credits.decimalPlaces() <= MAX_CREDIT_DECIMALS,
      'A balance has at most six decimals.',
    ),
});

export function userRoutes(deps: AdminDeps) {
  const { database } = deps;

  function demandUser(id: string) {
    const [user] = storedUsers(database, [['id = ?', id]]);
    if (!user) throw noSuchAccount();
    return user;
  }

  return new Hono<ServiceEnv>()
    .get('/', (c) => {
      const query = readQuery(c, listQuery);
      const { limit, offset, sortBy, sortOrder } = query;
      const matching = storedUsers(database, [
        contains(query.searchField, query.searchValue),
        ["iif(banned IS 1, 'true', 'false') = ?", query.filterValue],
        ["instr(',' || coalesce(nullif(role, ''), 'user') || ',', ',' || ? || ',')", query.role],
      ]);
      const sorted = sortBy
        ? byFigure(matching, ({ id }) => figureOf(deps, id, sortBy), sortOrder)
        : matching;
      const users = sorted.slice(offset, offset + limit).map((user) => userRowOf(deps, user));
      return c.json({ users, total: matching.length });
    })
    .get('/:id', (c) => c.json({ user: userRowOf(deps, demandUser(c.req.param('id'))) }))
    .get('/:id/assets', (c) => c.json(assetsOf(deps, demandUser(c.req.param('id')).id)))
    .put('/:id/billing', async (c) => {
      const { credits } = await readJson(c, balanceBody);
      setBalance(deps, demandUser(c.req.param('id')).id, credits, c.var.actor.id);
      return c.json({ success: true });
    })
    .post('/bulk-delete', async (c) => {
      const { userIds } = await readJson(c, z.strictObject({ userIds: bulkIds }));
      const outcomes = Object.groupBy(userIds, (id) => removeAccount(deps, id, c.var.actor.id));
      return c.json({
        deleted: outcomes.deleted?.length ?? 0,
        failed: outcomes.unknown?.length ?? 0,
        refused: (['own', 'owner'] as const).flatMap((why) =>
          (outcomes[why] ?? []).map(() => ({ reason: REFUSED_REMOVALS[why][1] })),
        ),
      });
    });
}

/** Rows without the figure come last in both directions. Equal ones keep their order. */
function byFigure<Row>(rows: Row[], figureIn: (row: Row) => Dec | null, order: 'asc' | 'desc') {
  return rows
    .map((row) => ({ row, size: figureIn(row) }))
    .sort(({ size: a }, { size: b }) =>
      a && b ? a.cmp(b) * (order === 'asc' ? 1 : -1) : Number(!a) - Number(!b),
    )
    .map(({ row }) => row);
}

function setBalance({ database, credits, audit }: AdminDeps, userId: string, wanted: Dec, actorId: string) {
  const description = `An admin set the balance to ${formatBillingCredits(toDecimalString(wanted))}`;
  const occasion = { type: 'credit_adjustment', source: 'admin', description } as const;
  database.transaction(() => {
    const before = credits.balanceOf(userId).total;
    const change = wanted.minus(before);
    if (change.gt(0)) credits.book(userId, { ...occasion, amount: toDecimalString(change) });
    if (change.lt(0)) credits.draw(userId, change.neg(), occasion);
    const figures = { before: toDecimalString(before), after: toDecimalString(wanted) };
    audit.record(operatorAuditAct('billing.credits_set', actorId, userId, figures));
  });
}
