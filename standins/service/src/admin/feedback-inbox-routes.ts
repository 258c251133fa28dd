import { config } from '@orvelle/config/app-config.ts';
import { FEEDBACK_KINDS, FEEDBACK_STATUSES } from '@orvelle/config/feedback.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readJson, readQuery } from '../read-request.ts';
import { Refusal } from '../refusal.ts';
import type { ServiceEnv } from '../request-context.ts';
import type { AdminDeps } from './admin-deps.ts';
import { listOf, pageQuery } from './lists.ts';

const status = z.enum(FEEDBACK_STATUSES);
const listQuery = pageQuery.extend({ status: status.optional(), kind: z.enum(FEEDBACK_KINDS).optional() });

export function feedbackInboxRoutes({ database, feedback }: AdminDeps) {
  const routes = new Hono<ServiceEnv>();
  if (!config.feedback.enabled) return routes;
  return routes
    .get('/', (c) => {
      const query = readQuery(c, listQuery);
      const { rows, total } = listOf(
        database,
        {
          select: `feedback.id, kind, title, details, place AS "where", expected, actual, status, surface, client,
            app_version AS appVersion, user.email AS userEmail, user.name AS userName, created_at AS createdAt`,
          from: 'feedback LEFT JOIN user ON user.id = user_id',
          where: [
            ['status = ?', query.status],
            ['kind = ?', query.kind],
          ],
          orderBy: 'created_at DESC, feedback.id',
        },
        query,
      );
      return c.json({ items: rows, total });
    })
    .patch('/:id', async (c) => {
      const change = await readJson(c, z.strictObject({ status }));
      if (!feedback.setStatus(c.req.param('id'), change.status))
        throw new Refusal(404, 'NOT_FOUND', 'There is no such feedback.');
      return c.json({ success: true });
    });
}
