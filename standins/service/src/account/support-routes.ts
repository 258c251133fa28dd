import { createHmac } from 'node:crypto';
import { Hono } from 'hono';
import { signingSecret } from '../auth/secret.ts';
import type { Deps, ServiceEnv } from '../request-context.ts';

export function supportRoutes({ database }: Deps) {
  return new Hono<ServiceEnv>().get('/identity', (c) => {
    const userId = c.var.reader.id;
    const identifierHash = createHmac('sha256', signingSecret(database))
      .update(`support:${userId}`)
      .digest('hex');
    return c.json({ userId, identifierHash });
  });
}
