import { randomUUID } from 'node:crypto';
import { afterAll, expect, it } from 'vitest';
import { people } from '../people.ts';
import { startService } from '../service.ts';
import { controlOf, createClient, exchange } from '../test-client.ts';

const service = await startService({ control: true });
afterAll(service.close);
const { origin } = service;

it("sets a password with the mail's token, once, and only from its own page", async () => {
  const { email } = people.vera;
  const [client, password] = [createClient(service), randomUUID()];
  await client.post('/auth/request-password-reset', { email, redirectTo: '/auth/reset-password' });
  const token = (await controlOf(service).state()).outbox[0]!.token!;
  const link = await client.get(`/auth/reset-password/${token}?callbackURL=/auth/reset-password`);
  expect((await exchange(String(link.headers.location))).body).toContain(`value="${token}"`);

  const send = (password: string, from = origin) =>
    exchange(`${origin}/auth/reset-password`, 'POST', new URLSearchParams({ token, password }), {
      origin: from,
    });
  expect((await send(password, 'https://elsewhere.example')).status).toBe(403);
  expect((await send('short')).body).toContain('role="alert"');
  expect((await send(password)).status).toBe(200);
  expect((await send(`${password}!`)).body).toContain('no longer valid');
  expect((await client.post('/auth/sign-in/email', { email, password })).status).toBe(200);
  expect((await exchange(`${origin}/settings/security`)).body).toContain('keeps no passkeys');
});
