import { stripHtml } from '@orvelle/utils/helpers/text.ts';
import { sanitizeHtml } from '@orvelle/utils/html-sanitizer.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readJson, readQuery } from '../read-request.ts';
import { Refusal } from '../refusal.ts';
import type { ServiceEnv } from '../request-context.ts';
import type { AdminDeps } from './admin-deps.ts';
import { listOf, pageQuery } from './lists.ts';

const announcementBody = z.strictObject({
  title: z.string().trim().min(1).max(500),
  message: z
    .string()
    .max(100_000)
    .transform(sanitizeHtml)
    .refine((html) => stripHtml(html) !== '', 'The message has no text.'),
  channels: z
    .object({ inApp: z.boolean(), email: z.boolean(), sms: z.boolean() })
    .refine((channels) => Object.values(channels).includes(true), 'Choose a channel.'),
});

type StoredRow = Record<'inApp' | 'byEmail' | 'sms', number> & Record<'name' | 'email', string | null>;

export function announcementRoutes({ database, announcements }: AdminDeps) {
  return new Hono<ServiceEnv>()
    .get('/', (c) => {
      const { rows, total } = listOf<StoredRow>(
        database,
        {
          select: `past.id, title, message, in_app AS inApp, past.email AS byEmail, sms, created_at AS createdAt,
            user.name, user.email`,
          from: 'announcement AS past LEFT JOIN user ON user.id = created_by',
          orderBy: 'created_at DESC, sequence DESC',
        },
        readQuery(c, pageQuery),
      );
      const items = rows.map(({ inApp, byEmail, sms, name, email, ...row }) => ({
        ...row,
        channelInApp: inApp === 1,
        channelEmail: byEmail === 1,
        channelSms: sms === 1,
        createdBy: email && { name, email },
      }));
      return c.json({ items, total });
    })
    .get('/subscribers', (c) => {
      const { inApp, email } = announcements.audience();
      return c.json({ inApp: inApp.length, email: email.length, sms: 0 });
    })
    .post('/', async (c) => {
      announcements.broadcast(await readJson(c, announcementBody), c.var.reader.id);
      return c.json({ success: true });
    })
    .post('/test', async (c) => {
      announcements.tryOut(await readJson(c, announcementBody), c.var.reader);
      return c.json({ success: true });
    })
    .delete('/:id', (c) => {
      if (!announcements.forget(c.req.param('id')))
        throw new Refusal(404, 'NOT_FOUND', 'There is no such announcement.');
      return c.json({ success: true });
    });
}
