import { customPeriod, periodFor } from '@orvelle/wealth/spending-period.ts';
import { MONEY_DIRECTIONS } from '@orvelle/wealth/vocab/spending.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readJson, readQuery } from '../read-request.ts';
import { invalid, wealthRefusal } from '../refusal.ts';
import type { ServiceEnv } from '../request-context.ts';
import { limit } from '../wealth/routes/fields.ts';
import type { Ledger } from '../wealth/routes/ledger-access.ts';
import { amountBound, calendarGranularity, categoryName, note, periodDay } from './fields.ts';
import { spendingOverviewOf } from './overview.ts';
import { byId, type Spending } from './spending.ts';
import { transactionPage } from './transaction-page.ts';

const ids = z
  .string()
  .default('')
  .transform((text) => text.split(',').filter(Boolean));

const chosen = { accounts: ids, today: periodDay.optional() };

const overviewQuery = z.discriminatedUnion('granularity', [
  z.object({ granularity: calendarGranularity, anchor: periodDay, ...chosen }),
  z.object({ granularity: z.literal('custom'), from: periodDay, to: periodDay, ...chosen }),
]);

const pageQuery = z.object({
  from: periodDay.optional(),
  to: periodDay.optional(),
  q: z.string().optional(),
  category: ids,
  merchant: ids,
  accounts: ids,
  min: amountBound.optional(),
  max: amountBound.optional(),
  direction: z.enum(MONEY_DIRECTIONS).optional(),
  uncategorized: z.stringbool().optional(),
  cursor: z.string().optional(),
  limit: limit(50, 500),
});

const notePatch = z.strictObject({ note: note.nullable() });
const newCategory = z.strictObject({ name: categoryName });
const categoryPatch = z.strictObject({ name: categoryName, hidden: z.boolean() }).partial();
const merge = z.strictObject({ intoId: z.string() });

/** Mounted at /api/wealth/spending, behind the guards. */
export function spendingRoutes(spending: Spending, { clock, write }: Ledger) {
  const { store, statementOf, categoriesOf } = spending;

  return new Hono<ServiceEnv>()
    .use((_c, next) => {
      spending.demandOpen();
      return next();
    })
    .get('/overview', (c) => {
      const query = readQuery(c, overviewQuery);
      const period =
        query.granularity === 'custom'
          ? customPeriod(query.from, query.to)
          : periodFor(query.granularity, query.anchor);
      const asked = { period, accountIds: query.accounts, today: clock.localToday(query.today) };
      return c.json(spendingOverviewOf(statementOf(c.var.workspace.id), asked));
    })
    .get('/transactions', (c) =>
      c.json(transactionPage(statementOf(c.var.workspace.id), readQuery(c, pageQuery))),
    )
    .patch('/transactions/:id', async (c) => {
      const patch = await readJson(c, notePatch);
      return c.json(
        write(c, undefined, (workspaceId) =>
          spending.saveNote(workspaceId, c.req.param('id'), patch.note || null),
        ),
      );
    })
    .get('/categories', (c) => c.json({ categories: categoriesOf(c.var.workspace.id) }))
    .post('/categories', async (c) => {
      const { name } = await readJson(c, newCategory);
      return c.json(write(c, undefined, (workspaceId) => spending.createCategory(workspaceId, name)));
    })
    .patch('/categories/:id', async (c) => {
      const patch = await readJson(c, categoryPatch);
      return c.json(
        write(c, undefined, (workspaceId) => {
          const category = byId(store.categories(workspaceId), c.req.param('id'));
          if (patch.name) spending.demandFreeName(workspaceId, patch.name, category.id);
          store.saveCategory(workspaceId, { ...category, ...patch });
          return byId(categoriesOf(workspaceId), category.id);
        }),
      );
    })
    .post('/categories/:id/merge', async (c) => {
      const { intoId } = await readJson(c, merge);
      return c.json(
        write(c, undefined, (workspaceId) => {
          const categories = store.categories(workspaceId);
          const [source, target] = [byId(categories, c.req.param('id')), byId(categories, intoId)];
          if (source === target) throw invalid('Pick another category to merge into.');
          return { moved: store.mergeCategory(workspaceId, source, target) };
        }),
      );
    })
    .get('/rules', (c) => c.json({ rules: spending.rulesOf(c.var.workspace.id) }))
    .delete('/rules/:id', (c) =>
      c.json(
        write(c, undefined, (workspaceId) => {
          if (!store.removeRule(workspaceId, c.req.param('id'))) throw wealthRefusal('not_found');
          return { ok: true };
        }),
      ),
    );
}
