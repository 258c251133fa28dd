import { request } from 'undici';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { FIRM_ID, HOUSEHOLD_ID, people } from '../people.ts';
import { type Service, startService } from '../service.ts';
import { controlOf, signIn, type TestClient } from '../test-client.ts';
import { MAX_STREAMS_PER_READER } from './live-streams.ts';

let service: Service;
let nora: TestClient;
beforeEach(async () => {
  service = await startService({ control: true, liveTiming: { gatherMs: 20, heartbeatMs: 30 } });
  nora = await signIn(service);
});
afterEach(() => service.close());

const eventually = <Value>(read: () => Value) => expect.poll(read, { timeout: 20_000, interval: 10 });

async function listen({ bearer }: TestClient, origin = 'this-window') {
  const { statusCode, body } = await request(`${service.origin}/api/live/stream`, {
    headers: { authorization: `Bearer ${bearer}`, accept: 'text/event-stream', 'x-live-origin': origin },
  });
  const stream = {
    status: statusCode,
    text: '',
    end: '',
    leave: () => body.destroy(),
    changes: () =>
      [...stream.text.matchAll(/^event: change\ndata: (.*)\n\n/gm)].map(([, data]) => JSON.parse(data!)),
  };
  body.on('data', (chunk) => {
    stream.text += chunk;
  });
  body.on('end', () => {
    stream.end = 'ended';
  });
  body.on('error', () => {
    stream.end = 'broken';
  });
  return stream;
}

const readVersions = async () =>
  (await nora.get<{ stream: boolean; scopes: { key: string; versions: object }[] }>('/live/version')).body;

it('says ready first, then keeps the line alive', async () => {
  const stream = await listen(nora);
  await eventually(() => stream.text).toMatch(/^event: ready\ndata: \{\}\n\n(: heartbeat\n\n){2}/);
});

it('gathers the changes of a field into one event that agrees with the version read', async () => {
  const {
    scopes: [baseline],
  } = await readVersions();
  expect(baseline?.versions).toEqual({});
  const stream = await listen(nora);
  for (const field of ['d/wealth', 'd/wealth', 'd/wealth', 'd/projects'] as const)
    service.live.publish(HOUSEHOLD_ID, field);

  await eventually(stream.changes).toEqual([
    { fields: ['d/wealth'], scope: baseline?.key, version: 3 },
    { fields: ['d/projects'], scope: baseline?.key, version: 1 },
  ]);
  expect(await readVersions()).toEqual({
    stream: true,
    scopes: [{ key: baseline?.key, versions: { 'd/wealth': 3, 'd/projects': 1 } }],
  });
});

it('leaves out a window’s own changes and those of other workspaces', async () => {
  const [writer, other] = [await listen(nora, 'writer'), await listen(nora, 'other')];
  service.live.publish(HOUSEHOLD_ID, 'd/wealth', 'writer');
  service.live.publish(people.nora.personalWorkspaceId, 'd/projects');
  await controlOf(service).order('publish', { workspaceId: HOUSEHOLD_ID, field: 't/last' });

  await eventually(other.changes).toMatchObject([{ fields: ['d/wealth'] }, { fields: ['t/last'] }]);
  await eventually(writer.changes).toMatchObject([{ fields: ['t/last'] }]);
});

it('follows any workspace of the reader’s, and nobody else’s', async () => {
  expect((await nora.get(`/live/version?organizationId=${people.nora.personalWorkspaceId}`)).status).toBe(
    200,
  );
  for (const route of ['version', 'stream'])
    expect((await nora.get(`/live/${route}?organizationId=${FIRM_ID}`)).status).toBe(404);
});

it('ends the stream of one who signed out or was removed', async () => {
  const [jonas, maja] = [await signIn(service, 'jonas'), await signIn(service, 'maja')];
  const streams = [await listen(jonas), await listen(maja)];
  await jonas.post('/auth/sign-out');
  await nora.post('/auth/organization/remove-member', { memberIdOrEmail: people.maja.email });
  await eventually(() => streams.map(({ end }) => end)).toEqual(['ended', 'ended']);
});

it('caps a reader’s open streams, and frees the place of one that left', async () => {
  const [first] = await Promise.all(Array.from({ length: MAX_STREAMS_PER_READER }, () => listen(nora)));
  expect((await listen(nora)).status).toBe(429);
  expect((await listen(await signIn(service, 'jonas'))).status).toBe(200);
  first?.leave();
  await eventually(async () => (await listen(nora)).status).toBe(200);
});

it('breaks, disowns or refuses the stream when told to', async () => {
  const control = controlOf(service);
  const stream = await listen(nora);
  await control.order('drop-streams');
  await eventually(() => stream.end).toBe('broken');
  expect((await control.state()).openStreams).toBe(0);

  await control.order('live', { announcesStream: false });
  expect((await readVersions()).stream).toBe(false);
  expect((await listen(nora)).status).toBe(200);
  await control.order('live', { servesStream: false });
  expect((await listen(nora)).status).toBe(501);
});
