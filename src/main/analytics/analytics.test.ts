import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { createGunzip } from 'node:zlib';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { log } from '../log.ts';
import { createAnalyticsForwarder } from './analytics-forwarder.ts';
import { parseAnalyticsMessage } from './analytics-message.ts';
import { loadPosthog } from './load-posthog.ts';

afterEach(() => vi.restoreAllMocks());

const capture = {
  kind: 'capture',
  distinctId: 'device',
  event: '$pageview',
  properties: {},
  identified: false,
};
const credentials = { apiKey: 'key', host: 'https://ingest.example' };
const numbered = (count: number) => Object.fromEntries(Array.from({ length: count }, (_, n) => [`p${n}`, n]));

it.each([
  [{ properties: numbered(40) }, { properties: numbered(41) }],
  [{ properties: { ['k'.repeat(64)]: 1 } }, { properties: { ['k'.repeat(65)]: 1 } }],
  [{ properties: { a: false } }, { properties: { a: null } }],
  [{ properties: {} }, { properties: [] }],
  [{ event: 'e'.repeat(64) }, { event: 'e'.repeat(65) }],
  [{ event: 'error_shown' }, { event: 'Error_shown' }],
  [{ event: '$a1' }, { event: '$$a' }],
  [{ distinctId: 'd'.repeat(200) }, { distinctId: 'd'.repeat(201) }],
  [{ identified: true }, { identified: 'yes' }],
  [
    { kind: 'identify', anonymousId: 'a' },
    { kind: 'identify', anonymousId: '' },
  ],
])('draws the line in case %#', (passes, fails) => {
  expect(parseAnalyticsMessage({ ...capture, ...passes })).toMatchObject(passes);
  expect(parseAnalyticsMessage({ ...capture, ...fails })).toBeNull();
});

it('sends cleaned events to the service, at the latest when it shuts down', async () => {
  const batches: unknown[] = [];
  const server = createServer(async (request, response) => {
    batches.push(await json(request.headers['content-encoding'] ? request.pipe(createGunzip()) : request));
    response.end('{"results": {}}');
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => server.close().closeAllConnections());
  const host = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  const forwarder = createAnalyticsForwarder({ ...credentials, host }, loadPosthog, '1.2.3');
  forwarder.handle({ ...capture, properties: { path: '/a?token=x', platform: 'web', app_version: '0' } });
  forwarder.handle({ kind: 'identify', distinctId: 'ada', anonymousId: 'device' });
  await forwarder.shutdown();

  const pageView = {
    event: '$pageview',
    distinct_id: 'device',
    options: { process_person_profile: false },
    properties: { path: '/a?token=REDACTED', platform: 'desktop', app_version: '1.2.3' },
  };
  const identify = { event: '$identify', distinct_id: 'ada', properties: { $anon_distinct_id: 'device' } };
  await expect.poll(() => batches, { timeout: 20_000 }).toMatchObject([{ batch: [pageView, identify] }]);
  expect(JSON.stringify(batches)).not.toContain('geoip_disable');
}, 30_000);

it('builds no client without credentials or a valid message', async () => {
  const load = vi.fn(loadPosthog);
  createAnalyticsForwarder(null, load, '1').handle(capture);
  const forwarder = createAnalyticsForwarder(credentials, load, '1');
  forwarder.handle('nonsense');
  await forwarder.shutdown();
  expect(load).not.toHaveBeenCalled();
});

it('tries again after a client that could not be built', async () => {
  const warn = vi.spyOn(log, 'warn').mockImplementation(() => {});
  const client = { capture: vi.fn(), identify: vi.fn(), shutdown: vi.fn() };
  const load = vi.fn().mockRejectedValueOnce(new Error('missing')).mockResolvedValue(client);
  const forwarder = createAnalyticsForwarder(credentials, load, '1');
  forwarder.handle(capture);
  await vi.waitUntil(() => warn.mock.calls.length > 0);

  forwarder.handle({ ...capture, identified: true });
  await forwarder.shutdown();
  expect(client.capture.mock.calls).toEqual([
    [{ distinctId: 'device', event: '$pageview', properties: { platform: 'desktop', app_version: '1' } }],
  ]);
});
