import { randomUUID } from 'node:crypto';
import { FEEDBACK_ERRORS, FEEDBACK_FIELD_LIMITS, FEEDBACK_KINDS } from '@orvelle/config/feedback.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readJson } from '../read-request.ts';
import { Refusal } from '../refusal.ts';
import type { Deps, ServiceEnv } from '../request-context.ts';

const HOUR_MS = 3_600_000;
const ALLOWANCES = [
  { items: 5, withinMs: HOUR_MS },
  { items: 20, withinMs: 24 * HOUR_MS },
];

const text = (field: keyof typeof FEEDBACK_FIELD_LIMITS) =>
  z.string().trim().max(FEEDBACK_FIELD_LIMITS[field]);
const optionalText = (field: keyof typeof FEEDBACK_FIELD_LIMITS) => text(field).nullable().default(null);

const feedbackBody = z.object({
  kind: z.enum(FEEDBACK_KINDS),
  title: text('title').min(1),
  details: text('details').min(1),
  where: optionalText('where'),
  expected: optionalText('expected'),
  actual: optionalText('actual'),
});

export function feedbackRoutes({ database: { sqlite }, clock }: Deps) {
  sqlite.exec(`CREATE TABLE IF NOT EXISTS feedback (
    id TEXT PRIMARY KEY, user_id TEXT REFERENCES user (id) ON DELETE SET NULL, kind TEXT NOT NULL,
    title TEXT NOT NULL, details TEXT NOT NULL, place TEXT, expected TEXT, actual TEXT,
    status TEXT NOT NULL, surface TEXT NOT NULL, created_at TEXT NOT NULL) STRICT`);

  function checkSender(userId: string) {
    const sent = sqlite.prepare('SELECT status, created_at FROM feedback WHERE user_id = ?').all(userId);
    if (sent.some(({ status }) => status === 'spam'))
      throw new Refusal(403, 'FEEDBACK_BLOCKED', 'This account cannot send feedback.', {
        error: FEEDBACK_ERRORS.blocked,
      });
    const agesMs = sent.map(({ created_at }) => clock.now().getTime() - Date.parse(String(created_at)));
    if (ALLOWANCES.some(({ items, withinMs }) => agesMs.filter((ageMs) => ageMs < withinMs).length >= items))
      throw new Refusal(429, 'FEEDBACK_RATE_LIMITED', 'That was a lot of feedback. Try again later.', {
        error: FEEDBACK_ERRORS.rateLimited,
      });
  }

  return new Hono<ServiceEnv>().post('/', async (c) => {
    const item = await readJson(c, feedbackBody);
    const userId = c.var.reader.id;
    checkSender(userId);
    const id = randomUUID();
    sqlite
      .prepare(`INSERT INTO feedback
        VALUES (:id, :userId, :kind, :title, :details, :where, :expected, :actual, 'new', 'form', :now)`)
      .run({ ...item, id, userId, now: clock.now().toISOString() });
    return c.json({ id }, 201);
  });
}
