import { Hono } from 'hono';
import { z } from 'zod';
import { readJson } from '../read-request.ts';
import { Refusal } from '../refusal.ts';
import type { ServiceEnv } from '../request-context.ts';
import type { ApiKeys } from './api-keys.ts';

const newKey = z.strictObject({
  name: z.string().trim().min(1).max(100),
  ai: z.boolean().default(false),
  mcp: z.boolean().default(false),
});

export const apiKeyRoutes = (apiKeys: ApiKeys) =>
  new Hono<ServiceEnv>()
    .get('/', (c) => c.json({ apiKeys: apiKeys.of(c.var.reader.id).map(({ userId: _, ...key }) => key) }))
    .post('/', async (c) => {
      // The dialog shows `error` as it comes, so it must be the sentence and no message key.
      const { name, ...access } = await readJson(c, newKey).catch((refusal: Refusal) => {
        throw new Refusal(refusal.status, refusal.code, refusal.message);
      });
      return c.json(apiKeys.create(c.var.reader.id, name, access), 201, { 'cache-control': 'no-store' });
    })
    .delete('/:id', (c) => {
      const key = apiKeys.byId(c.req.param('id'));
      if (key?.userId !== c.var.reader.id) throw new Refusal(404, 'NOT_FOUND', 'There is no such API key.');
      apiKeys.revoke(key.id);
      return c.json({ success: true });
    });
