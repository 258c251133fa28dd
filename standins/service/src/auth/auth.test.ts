import { randomUUID } from 'node:crypto';
import { personalSlug } from '@orvelle/utils/helpers/slugs.ts';
import { afterAll, expect, it } from 'vitest';
import { FIRM_ID, people } from '../people.ts';
import { startService } from '../service.ts';
import { controlOf, createClient, signIn, type TestClient } from '../test-client.ts';
import { oneTimeCode } from './one-time-code.ts';

const password = randomUUID();
const service = await startService({ password, control: true });
afterAll(service.close);

const sessionOf = async (client: TestClient) => (await client.get('/auth/get-session')).body;

it('hands over a new session, in the same workspace, where a change of security ends the old one', async () => {
  const maja = await signIn(service, 'maja');
  await maja.switchTo(FIRM_ID);
  const enrolment = await maja.post<{ totpURI: string }>('/auth/two-factor/enable', { password });
  for (const [path, body] of [
    [
      '/auth/two-factor/verify-totp',
      { code: oneTimeCode(new URL(enrolment.body.totpURI).searchParams.get('secret')!) },
    ],
    ['/auth/two-factor/disable', { password }],
    [
      '/auth/change-password',
      { currentPassword: password, newPassword: `${password}!`, revokeOtherSessions: true },
    ],
  ] as const) {
    const before = createClient(service, maja.bearer);
    expect((await maja.post(path, body)).status, path).toBe(200);
    expect((await before.get('/geo')).status, path).toBe(401);
    expect(await sessionOf(maja), path).toMatchObject({ session: { activeOrganizationId: FIRM_ID } });
  }
});

it('logs a sign-in by password, but not one that still owes its second factor', async () => {
  const jonas = await signIn(service, 'jonas');
  const logins = service.database.sqlite.prepare(
    "SELECT count(*) AS count FROM audit_entry WHERE action = 'auth.login_success' AND actorId = 'jonas'",
  );
  async function loggedBySignIn() {
    const before = Number(logins.get()?.count);
    await createClient(service).post('/auth/sign-in/email', { email: people.jonas.email, password });
    return Number(logins.get()?.count) - before;
  }
  expect(await loggedBySignIn()).toBe(1);
  const { totpURI } = (await jonas.post<{ totpURI: string }>('/auth/two-factor/enable', { password })).body;
  await jonas.post('/auth/two-factor/verify-totp', {
    code: oneTimeCode(new URL(totpURI).searchParams.get('secret')!),
  });
  expect(await loggedBySignIn()).toBe(0);
});

it.each([{ name: null }, { name: { a: 1 } }, { image: [] }, { image: 'https://elsewhere.example/a.png' }])(
  'refuses the profile %j',
  async (change) => {
    expect((await (await signIn(service)).post('/auth/update-user', change)).status).toBe(400);
  },
);

it('takes a picture from elsewhere neither with a sign-up nor from an operator', async () => {
  const olga = await signIn(service, 'olga');
  const image = 'https://elsewhere.example/a.png';
  const eve = { name: 'Eve', email: 'eve@elsewhere.example', password: 'a long password' };
  const answers = [
    await olga.post('/auth/sign-up/email', { ...eve, image }),
    await olga.post('/auth/admin/create-user', { ...eve, data: { image } }),
    await olga.post('/auth/admin/update-user', { userId: 'emil', data: { image } }),
  ];
  expect(answers.map(({ status }) => status)).toEqual([400, 400, 400]);
  expect((await olga.post('/auth/sign-up/email', eve)).status).toBe(200);
});

it('gives an operator the own session back after impersonating', async () => {
  const olga = await signIn(service, 'olga');
  await olga.post('/auth/admin/impersonate-user', { userId: 'emil' });
  const asEmil = createClient(service, olga.bearer);
  const during = await sessionOf(olga);
  expect(during).toMatchObject({ user: { id: 'emil' }, session: { impersonatedBy: 'olga' } });
  expect(during).not.toHaveProperty('session.operatorToken');

  await olga.post('/auth/admin/stop-impersonating');
  expect(await sessionOf(olga)).toMatchObject({ user: { id: 'olga' } });
  expect(await sessionOf(asEmil)).toBeNull();
  expect((await asEmil.post('/auth/admin/stop-impersonating')).status).toBe(401);
  expect((await (await signIn(service)).get('/auth/admin/list-users')).status).toBe(403);
});

it('makes a Personal workspace with a new account', async () => {
  const client = createClient(service);
  const { body } = await client.post<{ user: { id: string } }>('/auth/sign-up/email', {
    name: 'Ida',
    email: 'ida@new.example',
    password,
  });
  expect((await client.get('/auth/organization/list')).body).toMatchObject([
    { name: 'Personal', slug: personalSlug(body.user.id) },
  ]);
});

it('begins a session in the workspace in which the person last was', async () => {
  const vera = await signIn(service, 'vera');
  const { body: choir } = await vera.post<{ id: string }>('/auth/organization/create', {
    name: 'Choir',
    slug: 'org-3',
  });
  const onSecondDevice = await signIn(service, 'vera');
  expect(await sessionOf(onSecondDevice)).toMatchObject({ session: { activeOrganizationId: choir.id } });
  await onSecondDevice.switchTo(people.vera.personalWorkspaceId);
  for (const client of [vera, onSecondDevice]) await client.post('/auth/sign-out');
  expect(await sessionOf(await signIn(service, 'vera'))).toMatchObject({
    session: { activeOrganizationId: people.vera.personalWorkspaceId },
  });
});

it('lets nobody delete, leave or hand over a Personal workspace, unlike any other', async () => {
  const emil = await signIn(service, 'emil');
  const organizationId = people.emil.personalWorkspaceId;
  for (const [path, body] of [
    ['delete', {}],
    ['leave', {}],
    ['invite-member', { email: people.nora.email, role: 'owner' }],
  ] as const)
    expect(await emil.post(`/auth/organization/${path}`, { organizationId, ...body }), path).toMatchObject({
      status: 403,
      body: { code: 'PERSONAL_ORGANIZATION' },
    });
  const update = (data: object) => emil.post('/auth/organization/update', { organizationId, data });
  expect((await update({ slug: 'org-1' })).status).toBe(400);
  expect((await update({ name: 'Mine' })).status).toBe(200);

  const { body: choir } = await emil.post<{ id: string }>('/auth/organization/create', {
    name: 'Choir',
    slug: 'org-2',
  });
  expect(await sessionOf(emil)).toMatchObject({ session: { activeOrganizationId: choir.id } });
  expect((await emil.post('/auth/organization/delete', { organizationId: choir.id })).status).toBe(200);
  expect((await emil.get('/geo', { 'x-workspace-id': organizationId })).status).toBe(200);
});

it('keeps a password mail in the outbox', async () => {
  await createClient(service).post('/auth/request-password-reset', {
    email: people.vera.email,
    redirectTo: '/auth/reset-password',
  });
  expect((await controlOf(service).state()).outbox).toEqual([
    { to: people.vera.email, kind: 'password-reset', token: expect.any(String) },
  ]);
});
