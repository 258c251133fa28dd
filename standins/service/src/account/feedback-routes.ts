import { config } from '@orvelle/config/app-config.ts';
import { FEEDBACK_ERRORS, FEEDBACK_FIELD_LIMITS, FEEDBACK_KINDS } from '@orvelle/config/feedback.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readJson } from '../read-request.ts';
import { Refusal } from '../refusal.ts';
import type { Deps, ServiceEnv } from '../request-context.ts';
import type { Feedback } from './feedback.ts';

const HOUR_MS = 3_600_000;
const ALLOWANCES = [
  { items: 5, withinMs: HOUR_MS },
  { items: 20, withinMs: 24 * HOUR_MS },
];

const text = (field: keyof typeof FEEDBACK_FIELD_LIMITS) =>
  z.string().trim().max(FEEDBACK_FIELD_LIMITS[field]);
const optionalText = (field: keyof typeof FEEDBACK_FIELD_LIMITS) => text(field).nullable().default(null);

const feedbackBody = z.strictObject({
  kind: z.enum(FEEDBACK_KINDS),
  title: text('title').min(1),
  details: text('details').min(1),
  where: optionalText('where'),
  expected: optionalText('expected'),
  actual: optionalText('actual'),
});

/** The application names itself and its version in the user agent. */
const APP_VERSION = new RegExp(`\\b${config.siteName}/([\\w.-]{1,40})`, 'i');
const MAX_CLIENT_LENGTH = 200;

export function feedbackRoutes({ clock }: Deps, feedback: Feedback) {
  return new Hono<ServiceEnv>().post('/', async (c) => {
    const words = await readJson(c, feedbackBody);
    const userId = c.var.reader.id;
    const sent = feedback.sentBy(userId);
    if (sent.some(({ status }) => status === 'spam'))
      throw new Refusal(403, 'FEEDBACK_BLOCKED', 'This account cannot send feedback.', {
        error: FEEDBACK_ERRORS.blocked,
      });
    // Feedback is sent again when its answer was lost. It must not be refused then for a limit
    // that it used up itself.
    const earlierId = feedback.repeatedBy(userId, words);
    if (earlierId) return c.json({ id: String(earlierId) });

    const agesMs = sent.map(({ createdAt }) => clock.now().getTime() - Date.parse(String(createdAt)));
    if (ALLOWANCES.some(({ items, withinMs }) => agesMs.filter((ageMs) => ageMs < withinMs).length >= items))
      throw new Refusal(429, 'FEEDBACK_RATE_LIMITED', 'That was a lot of feedback. Try again later.', {
        error: FEEDBACK_ERRORS.rateLimited,
      });
    const userAgent = c.req.header('user-agent') ?? '';
    const id = feedback.add(userId, {
      ...words,
      surface: c.var.session ? 'form' : 'api',
      client: userAgent.slice(0, MAX_CLIENT_LENGTH) || null,
      appVersion: APP_VERSION.exec(userAgent)?.[1] ?? null,
    });
    return c.json({ id }, 201);
  });
}
