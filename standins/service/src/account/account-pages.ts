import { isAPIError } from 'better-auth/api';
import { Hono } from 'hono';
import { csrf } from 'hono/csrf';
import { html } from 'hono/html';
import { z } from 'zod';
import { outcomePage, page } from '../approval/approval-pages.ts';
import { lockedDown } from '../approval/approval-routes.ts';
import { type Auth, MIN_PASSWORD_LENGTH } from '../auth/auth.ts';
import { checked } from '../read-request.ts';

const RESET_PATH = '/auth/reset-password';

const resetForm = z.object({ token: z.string(), password: z.string() });

const passwordPage = (token: string, problem?: string) =>
  page(
    'Set a password',
    html`
      <p id="ask">Choose a password of at least ${MIN_PASSWORD_LENGTH} characters.</p>
      <form method="post" action="${RESET_PATH}">
        <input type="hidden" name="token" value="${token}" />
        <div>
          <input class="field" type="password" name="password" aria-labelledby="ask" autocomplete="new-password"
            minlength="${MIN_PASSWORD_LENGTH}" required autofocus />
          ${problem && html`<p role="alert">${problem}</p>`}
        </div>
        <button class="primary">Set password</button>
      </form>`,
  );

const spentLinkPage = () =>
  outcomePage('This link is no longer valid', 'Ask for a new one in the application, under Security.');

/** The two pages of the web application to which the security settings lead. */
export const accountPages = (auth: Auth) =>
  new Hono()
    .get('/settings/security', lockedDown, (c) =>
      c.html(outcomePage('Passkeys', 'This stand-in for the hosted service keeps no passkeys.')),
    )
    .get(RESET_PATH, lockedDown, (c) => {
      const token = c.req.query('token');
      return token ? c.html(passwordPage(token)) : c.html(spentLinkPage(), 400);
    })
    .post(RESET_PATH, lockedDown, csrf(), async (c) => {
      const { token, password } = checked(resetForm, await c.req.parseBody());
      try {
        await auth.api.resetPassword({ body: { token, newPassword: password } });
        return c.html(outcomePage('Password set', 'The application takes it from now on.'));
      } catch (error) {
        if (!isAPIError(error)) throw error;
        const isSpent = error.body?.code === 'INVALID_TOKEN';
        return c.html(isSpent ? spentLinkPage() : passwordPage(token, error.message), 400);
      }
    });
