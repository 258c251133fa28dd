import { Hono } from 'hono';
import { z } from 'zod';
import { readJson } from '../read-request.ts';
import type { Deps, ServiceEnv } from '../request-context.ts';

const preference = z.strictObject({ optIn: z.boolean() });

export const emailRoutes = ({ database: { sqlite } }: Deps) =>
  new Hono<ServiceEnv>().post('/preference', async (c) => {
    const { optIn } = await readJson(c, preference);
    sqlite.prepare('UPDATE user SET marketingOptIn = ? WHERE id = ?').run(Number(optIn), c.var.reader.id);
    return c.json({ success: true });
  });
