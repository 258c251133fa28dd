import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { DRIVE_HOST } from '@orvelle/agent-core/runtime-launch.ts';
import { expect, it, onTestFinished, vi } from 'vitest';
import { probeSocket } from '../runtime/health-probe.ts';
import { assertDrivePath } from './drive-request.ts';
import { createDriveStreamRegistry, performDriveRequest } from './drive-transport.ts';

const request = { method: 'GET', path: '/v1/health', headers: {} };

async function serve(listener: RequestListener) {
  const folder = mkdtempSync(join(tmpdir(), 'drive-'));
  const server = createServer(listener).listen(join(folder, 'socket'));
  await once(server, 'listening');
  onTestFinished(() => {
    server.close().closeAllConnections();
    rmSync(folder, { recursive: true });
  });
  return join(folder, 'socket');
}

function stream(socket: string | null, init: object = request) {
  const frames: string[] = [];
  const release = vi.fn();
  const streams = createDriveStreamRegistry(
    () => socket,
    () => release,
  );
  streams.start('key', init, (frame) => frames.push(frame.kind === 'error' ? frame.message : frame.kind));
  const ended = () => vi.waitUntil(() => streams.size === 0, 30_000).then(() => frames);
  return { frames, streams, release, ended };
}

it.each([
  ['/v1', 'must start with /v1/'],
  ['http://host/v1/x', 'must start with /v1/'],
  ['/v1/a\\b', 'backslash'],
  ['/v1/a b', 'control characters'],
  ['/v1/a\x7f', 'control characters'],
  ['/v1/%zz', 'percent-encoding'],
  ['/v1/%2e%2e/x', '".."'],
  ['/v1//connected-folders', 'main-only'],
  ['/v1/./connected-folders?project=p', 'main-only'],
  ['/v1/%63onnected-folders', 'main-only'],
  ['/v1/app-tools%2fx', 'main-only'],
])('refuses the path %j', (path, why) => {
  expect(() => assertDrivePath(path)).toThrow(why);
});

it('pins host and length, and joins a character that came in two pieces', async () => {
  const socket = await serve(async (call, response) => {
    response.writeHead(404, { 'x-seen': JSON.stringify([call.headers.host, (await text(call)).length]) });
    response.write(Buffer.of(0xe2, 0x82), () => setTimeout(() => response.end(Buffer.of(0xac)), 10));
  });
  const headers = { HOST: 'other', 'Content-Length': '1', 'Transfer-Encoding': 'chunked' };
  const path = assertDrivePath('/v1/connected-folders-old');
  expect(await performDriveRequest(socket, { method: 'DELETE', path, headers, body: '"ää"' })).toMatchObject({
    status: 404,
    headers: { 'x-seen': JSON.stringify([DRIVE_HOST, 4]) },
    body: '€',
  });
});

it.each<[string, RequestListener, object, unknown[]]>([
  ['a redirect', (_, response) => response.writeHead(302).end(), {}, ['the drive refused a 302 redirect']],
  ['a hang-up', (_, response) => response.destroy(), {}, ['socket hang up']],
  [
    'half a body',
    (_, response) => response.write('a', () => response.destroy()),
    {},
    ['head', 'chunk', 'aborted'],
  ],
  ['an odd method', () => {}, { method: 'G T' }, [expect.stringContaining('Method')]],
  ['an odd path', () => {}, { path: '/v1/€' }, [expect.stringContaining('unescaped')]],
  [
    'an odd bearer',
    () => {},
    { headers: { authorization: 'secret\n' } },
    [expect.not.stringContaining('secret')],
  ],
])('ends in one error after %s', async (_, listener, fields, frames) => {
  expect(await stream(await serve(listener), { ...request, ...fields }).ended()).toEqual(frames);
});

it('hangs up on a cancel, without a last frame, and is a client until then', async () => {
  const closed = Promise.withResolvers<void>();
  const { frames, streams, release, ended } = stream(
    await serve((_, response) => response.on('close', closed.resolve).write('a')),
  );
  await vi.waitUntil(() => frames.includes('chunk'), 30_000);
  expect(release).not.toHaveBeenCalled();
  streams.cancel('key');
  await closed.promise;
  expect(await ended()).toEqual(['head', 'chunk']);
  expect(release).toHaveBeenCalledOnce();
  expect(stream(null).frames).toEqual(['the agent runtime is not running']);
});

it.each([
  [200, '{"ok":true,"productId":"agent"}', 'ours'],
  [200, '{"ok":true,"productId":"other"}', 'foreign'],
  [200, '{"ok":"true","productId":"agent"}', 'foreign'],
  [200, `{"ok":true,"productId":"agent","more":"${'x'.repeat(300_000)}"}`, 'foreign'],
  [404, '{"ok":true,"productId":"agent"}', 'foreign'],
])('probes who is on a socket (%$)', async (status, body, verdict) => {
  const socketPath = await serve((_, response) => response.writeHead(status).end(body));
  expect(await probeSocket({ socketPath, token: 't', productId: 'agent', timeoutMs: 30_000 })).toBe(verdict);
});

it('takes a silent listener for foreign, and only an empty place for absent', async () => {
  const socketPath = await serve(() => {});
  expect(await probeSocket({ socketPath, token: 't', timeoutMs: 20 })).toBe('foreign');
  expect(await probeSocket({ socketPath: `${socketPath}2`, token: 't' })).toBe('absent');
});
