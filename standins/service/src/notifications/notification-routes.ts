import { Hono } from 'hono';
import { z } from 'zod';
import { readJson, readQuery } from '../read-request.ts';
import { Refusal } from '../refusal.ts';
import type { ServiceEnv } from '../request-context.ts';
import type { Notifications } from './notifications.ts';

const pageQuery = z.object({
  limit: z.coerce.number().int().min(1).max(100).default(20),
  offset: z.coerce.number().int().min(0).default(0),
});
const markSeenBody = z.strictObject({ ids: z.union([z.literal('all'), z.array(z.string())]) });

const notFound = () => new Refusal(404, 'NOT_FOUND', 'Notification not found');

export function notificationRoutes(notifications: Notifications) {
  return new Hono<ServiceEnv>()
    .get('/', (c) => c.json(notifications.page(c.var.reader.id, readQuery(c, pageQuery))))
    .get('/unseen-count', (c) => c.json({ count: notifications.unseenCount(c.var.reader.id) }))
    .post('/mark-seen', async (c) => {
      notifications.markSeen(c.var.reader.id, (await readJson(c, markSeenBody)).ids);
      return c.json({ success: true });
    })
    .get('/:id', (c) => {
      const notification = notifications.find(c.var.reader.id, c.req.param('id'));
      if (!notification) throw notFound();
      return c.json(notification);
    })
    .delete('/:id', (c) => {
      if (!notifications.remove(c.var.reader.id, c.req.param('id'))) throw notFound();
      return c.json({ success: true });
    });
}
