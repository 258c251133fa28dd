import { Hono } from 'hono';
import { z } from 'zod';
import { readQuery } from '../read-request.ts';
import type { ServiceEnv } from '../request-context.ts';
import { demandRight } from '../workspaces/rights.ts';
import type { AuditLog } from './audit-log.ts';

const pageQuery = z.object({
  limit: z.coerce.number().int().min(1).max(100).default(25),
  offset: z.coerce.number().int().min(0).default(0),
  action: z.string().optional(),
  entityType: z.string().optional(),
});

export const auditRoutes = (audit: AuditLog) =>
  new Hono<ServiceEnv>().get('/', (c) => {
    demandRight('readActivity', c.var.workspace);
    return c.json(audit.page({ ...readQuery(c, pageQuery), orgId: c.var.workspace.id }));
  });
