import { Hono } from 'hono';
import { csrf } from 'hono/csrf';
import { html } from 'hono/html';
import { z } from 'zod';
import { checked } from '../read-request.ts';
import type { Deps } from '../request-context.ts';

const decisionForm = z.object({
  user_code: z.string(),
  person: z.string(),
  decision: z.enum(['approved', 'denied']),
});

/** The page that the application opens in the browser. */
export function deviceApproval({ database: { sqlite } }: Deps) {
  return new Hono()
    .use(csrf())
    .get('/', (c) =>
      c.html(html`<!doctype html><form method="post">
        <input name="user_code" value="${c.req.query('user_code')}" /><input name="person" value="nora" />
        <button name="decision" value="approved">Approve</button><button name="decision" value="denied">Deny</button>
      </form>`),
    )
    .post('/', async (c) => {
      const { user_code, person, decision } = checked(decisionForm, await c.req.parseBody());
      const { changes } = sqlite
        .prepare(`UPDATE deviceCode SET status = ?, userId = ? WHERE userCode = ? AND status = 'pending'`)
        .run(decision, person, user_code);
      return changes ? c.text('You can close this page.') : c.text('This code is unknown or was used.', 400);
    });
}
