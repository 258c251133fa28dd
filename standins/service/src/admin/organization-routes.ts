import { Hono } from 'hono';
import { z } from 'zod';
import { PERSONAL_REFUSAL } from '../auth/workspace-rules.ts';
import { readJson, readQuery } from '../read-request.ts';
import { Refusal } from '../refusal.ts';
import type { ServiceEnv } from '../request-context.ts';
import type { AdminDeps } from './admin-deps.ts';
import { bulkIds, contains, listOf, pageQuery, searchFields } from './lists.ts';
import { removeWorkspace } from './removals.ts';

const listQuery = pageQuery.extend(searchFields(['name', 'slug']));

const ORGANIZATIONS = {
  select: `id, name, slug, logo, createdAt,
    (SELECT count(*) FROM member WHERE organizationId = organization.id) AS memberCount`,
  from: 'organization',
  orderBy: 'createdAt DESC, id',
};

const noSuchWorkspace = () => new Refusal(404, 'NOT_FOUND', 'There is no such workspace.');

export function organizationRoutes(deps: AdminDeps) {
  const { database } = deps;
  return new Hono<ServiceEnv>()
    .get('/', (c) => {
      const query = readQuery(c, listQuery);
      const where = [contains(query.searchField, query.searchValue)];
      const { rows, total } = listOf<object>(database, { ...ORGANIZATIONS, where }, query);
      return c.json({ organizations: rows, total });
    })
    .get('/:id', (c) => {
      const { rows } = listOf<object>(database, { ...ORGANIZATIONS, where: [['id = ?', c.req.param('id')]] });
      if (!rows[0]) throw noSuchWorkspace();
      return c.json({ organization: rows[0] });
    })
    .delete('/:id', (c) => {
      const outcome = removeWorkspace(deps, c.req.param('id'), c.var.actor.id);
      if (outcome === 'unknown') throw noSuchWorkspace();
      if (outcome === 'personal')
        throw new Refusal(403, PERSONAL_REFUSAL.code, 'A Personal workspace goes only with its account.');
      return c.json({ success: true });
    })
    .post('/bulk-delete', async (c) => {
      const { organizationIds } = await readJson(c, z.strictObject({ organizationIds: bulkIds }));
      const outcomes = Object.groupBy(organizationIds, (id) => removeWorkspace(deps, id, c.var.actor.id));
      return c.json({
        deleted: outcomes.deleted?.length ?? 0,
        failed: outcomes.personal?.length ?? 0,
        unmatched: outcomes.unknown?.length ?? 0,
      });
    });
}
