import { Hono } from 'hono';
import { z } from 'zod';
import { AUDIT_SORT_KEYS } from '../audit/audit-log.ts';
import { readQuery } from '../read-request.ts';
import type { ServiceEnv } from '../request-context.ts';
import type { AdminDeps } from './admin-deps.ts';
import { pageQuery, sortFields } from './lists.ts';

const listQuery = pageQuery.extend({
  action: z
    .string()
    .regex(/^\w+(\.\w+)+$/)
    .optional(),
  entityType: z.enum(['user', 'organization']).optional(),
  ...sortFields(AUDIT_SORT_KEYS),
});

export function auditLogRoutes({ database: { sqlite }, audit }: AdminDeps) {
  const entities = new Map([
    ['user', sqlite.prepare('SELECT name, image, email FROM user WHERE id = ?')],
    ['organization', sqlite.prepare('SELECT name, logo AS image FROM organization WHERE id = ?')],
  ]);

  return new Hono<ServiceEnv>().get('/', (c) => {
    const { logs, total } = audit.page(readQuery(c, listQuery));
    const named = logs.map((entry) => {
      // A workspace that is gone is still named in the entry of its deletion. An account never is.
      const remembered = entry.action.endsWith('.deleted') ? entry.metadata : null;
      const { name, image, email } = entities.get(entry.entityType)?.get(entry.entityId) ?? remembered ?? {};
      return { ...entry, entityName: name ?? null, entityImage: image ?? null, entityEmail: email ?? null };
    });
    return c.json({ logs: named, total });
  });
}
