import { Readable } from 'node:stream';
import { request } from 'undici';
import { afterAll, expect, it } from 'vitest';
import { HOUSEHOLD_ID, people } from './people.ts';
import { startService } from './service.ts';
import { createClient, exchange, requestDeviceCode, signIn } from './test-client.ts';

const lines: string[] = [];
const service = await startService({ log: (line) => lines.push(line) });
afterAll(service.close);

const refusal = (status: number, code: string) => ({
  status,
  body: { code, error: expect.any(String), message: expect.stringMatching(/\w \w.*\.$/) },
});

it('refuses a missing, empty, invented or signed-out bearer', async () => {
  const left = await signIn(service);
  await left.post('/auth/sign-out');
  for (const authorization of ['', 'Bearer ', 'Bearer invented', `Bearer ${left.bearer}`]) {
    const client = createClient(service);
    expect(await client.get('/geo', { authorization })).toMatchObject(refusal(401, 'UNAUTHORIZED'));
    expect(await client.get('/auth/get-session', { authorization })).toMatchObject({
      status: 200,
      body: null,
    });
  }
});

it('refuses a page without an origin, and a foreign name for this machine', async () => {
  const nora = await signIn(service);
  for (const path of ['/geo', '/auth/get-session']) {
    expect(await nora.get(path, { origin: 'null' })).toMatchObject(refusal(403, 'ORIGIN_REFUSED'));
    expect(await nora.get(path, { host: 'rebound.example' })).toMatchObject(refusal(403, 'HOST_REFUSED'));
  }
});

it('does nothing for a screen that shows another workspace than the session’s', async () => {
  const nora = await signIn(service);
  const markSeen = (shown: string) =>
    nora.post('/notifications/mark-seen', { ids: 'all' }, { 'x-workspace-id': shown });
  expect(await markSeen(people.nora.personalWorkspaceId)).toMatchObject({
    status: 409,
    body: { code: 'WORKSPACE_CHANGED', error: 'wealth.errors.workspace_changed' },
  });
  expect((await nora.get('/notifications/unseen-count')).body).toEqual({ count: 2 });

  // A session that names no workspace stands in the Personal one.
  await nora.switchTo(null);
  expect((await markSeen(HOUSEHOLD_ID)).status).toBe(409);
  expect((await markSeen(people.nora.personalWorkspaceId)).status).toBe(200);
});

it.each([
  { bytes: 8_388_608, isChunked: false, status: 200 },
  { bytes: 8_388_609, isChunked: false, status: 413 },
  { bytes: 8_388_608, isChunked: true, status: 200 },
  { bytes: 8_388_609, isChunked: true, status: 413 },
])('answers $status to $bytes bytes (chunked: $isChunked)', async ({ bytes, isChunked, status }) => {
  const { bearer } = await signIn(service);
  const json = '{"ids":[]}'.padEnd(bytes);
  const answer = await request(`${service.origin}/api/notifications/mark-seen`, {
    method: 'POST',
    headers: { authorization: `Bearer ${bearer}`, 'content-type': 'application/json' },
    body: isChunked ? Readable.from([json]) : json,
  });
  await answer.body.dump();
  expect(answer.statusCode).toBe(status);
});

it('answers an unknown route and an unreadable body with a code and a sentence', async () => {
  const nora = await signIn(service);
  expect(await nora.get('/nothing')).toMatchObject(refusal(404, 'NOT_FOUND'));
  expect(await nora.post('/feedback', new URLSearchParams('a=b'))).toMatchObject(refusal(400, 'VALIDATION'));
});

it('has no control route unless asked for one', async () => {
  expect((await exchange(`${service.origin}/control/clear-faults`, 'POST', {})).status).toBe(404);
});

it('logs one line a request, without codes or tokens', async () => {
  const { pageUrl } = await requestDeviceCode(service);
  const nora = await signIn(service);
  lines.length = 0;
  await exchange(pageUrl);
  await nora.get('/nothing%0Aforged');
  await nora.get('/auth/reset-password/the-token');
  expect(lines.map((line) => line.replace(/ \d+ \d+ ms$/, ''))).toEqual([
    'GET /device',
    'GET /api/nothing%0Aforged',
    'GET /api/auth/reset-password/…',
  ]);
});
