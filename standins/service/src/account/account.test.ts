import { FormData } from 'undici';
import { afterAll, expect, it } from 'vitest';
import { people } from '../people.ts';
import { startService } from '../service.ts';
import { controlOf, signIn, type TestClient } from '../test-client.ts';

const service = await startService({ control: true, now: '2026-03-01T10:00:00Z' });
const control = controlOf(service);
afterAll(service.close);

function upload(client: TestClient, type: string, content: string) {
  const form = new FormData();
  form.set('file', new File([content], 'picture', { type }));
  form.set('folder', 'avatars');
  return client.post('/storage/upload', form);
}

it('carries a new account through onboarding, with one welcome', async () => {
  const theo = await signIn(service, 'theo');
  await control.order('geo', { countryCode: 'US', isGdprCountry: false });
  expect((await theo.get('/geo')).body).toEqual({ countryCode: 'US', isGdprCountry: false });
  expect((await theo.get('/auth/get-session')).body).toMatchObject({ user: { onboardingCompleted: false } });

  const profile = { name: 'Theo M', country: 'US', marketingOptIn: true, onboardingCompleted: true };
  await theo.post('/auth/update-user', profile);
  await theo.post('/onboarding/complete');
  await theo.post('/onboarding/complete');
  expect((await theo.get('/auth/get-session')).body).toMatchObject({ user: profile });
  expect((await control.state()).outbox).toEqual([{ to: people.theo.email, kind: 'welcome' }]);
});

it('vouches for each person with a hash of their own', async () => {
  const [nora, emil] = await Promise.all(
    (['nora', 'emil'] as const).map(
      async (person) =>
        (await (await signIn(service, person)).get<{ identifierHash: string }>('/support/identity')).body,
    ),
  );
  expect(nora).toEqual({ userId: 'nora', identifierHash: expect.stringMatching(/^[0-9a-f]{64}$/) });
  expect(emil?.identifierHash).not.toBe(nora?.identifierHash);
});

it('takes twenty images a day, and counts no refused one', async () => {
  const nora = await signIn(service);
  expect((await upload(nora, 'image/png', '')).status).toBe(400);
  expect((await upload(nora, 'text/html', 'abc')).status).toBe(415);
  expect((await upload(nora, 'image/png', 'a'.repeat(5_242_881))).body).toMatchObject({
    error: 'An image can be at most 5 MB.',
  });
  for (let count = 0; count < 20; count++)
    expect((await upload(nora, 'image/png', 'abc')).body).toEqual({ url: 'data:image/png;base64,YWJj' });
  expect((await upload(nora, 'image/png', 'abc')).status).toBe(429);
  await control.order('clock', { now: '2026-03-02' });
  expect((await upload(nora, 'image/png', 'abc')).status).toBe(200);
});

it('takes feedback within its limits, and none from a sender of spam', async () => {
  const emil = await signIn(service, 'emil');
  const send = (fields = {}) =>
    emil.post('/feedback', { kind: 'bug', title: 'Wrong', details: 'By a cent.', ...fields });
  for (const fields of [{ kind: 'praise' }, { title: ' ' }, { title: 'a'.repeat(121) }])
    expect((await send(fields)).status).toBe(400);
  for (let count = 0; count < 5; count++) expect((await send({ where: `Page ${count}` })).status).toBe(201);
  expect(await send()).toMatchObject({ status: 429, body: { error: 'feedback_rate_limited' } });

  await control.order('clock', { now: '2026-04-01' });
  expect((await send()).status).toBe(201);
  service.database.sqlite.exec(`UPDATE feedback SET status = 'spam' WHERE place = 'Page 0'`);
  expect(await send()).toMatchObject({ status: 403, body: { error: 'feedback_blocked' } });
});
