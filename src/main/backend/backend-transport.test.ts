import { once } from 'node:events';
import { createServer, type IncomingMessage, type RequestListener, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { gzipSync } from 'node:zlib';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { StreamFrame } from '../../bridge/payloads/backend.ts';
import { log } from '../log.ts';
import { setBackendUserAgent } from './backend-headers.ts';
import { createBackendStreamRegistry, runBackendStream } from './backend-stream.ts';
import { performBackendFetch, performBackendUpload } from './backend-transport.ts';

const GET = { method: 'GET', path: '/api/x?code=secret', headers: { authorization: 'Bearer secret' } };
const LATE = 'The backend did not answer in time';

let logged: string[];
beforeEach(() => {
  logged = [];
  for (const level of ['debug', 'error'] as const) {
    vi.spyOn(log, level).mockImplementation((...words) => logged.push(words.join(' ')));
  }
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

async function serve(listener?: RequestListener) {
  const server = createServer(listener);
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => server.close().closeAllConnections());
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    nextCall: () => once(server, 'request') as Promise<[IncomingMessage, ServerResponse]>,
  };
}

const breakOff: RequestListener = (request, response) =>
  response.write('half', () => request.socket.destroy());
const redirect: RequestListener = (_, response) =>
  response.writeHead(302, { location: '/elsewhere' }).end('moved');

const packed =
  (bytes: Uint8Array): RequestListener =>
  (_, response) =>
    response.setHeader('content-encoding', 'gzip').end(bytes);

describe('a whole answer', () => {
  it.each([
    [gzipSync('{"name":"Öland"}'), '{"name":"Öland"}'],
    [new Uint8Array(), ''],
  ])('is unpacked where it came compressed (case %#)', async (bytes, text) => {
    const { body, headers } = await performBackendFetch((await serve(packed(bytes))).url, GET);
    expect([body, headers['content-encoding'], headers['content-length']]).toEqual([
      text,
      undefined,
      undefined,
    ]);
  });

  it('sends the allowed headers and its own agent, and nothing that a page would', async () => {
    setBackendUserAgent('Orvelle/1');
    const { url } = await serve(({ headers: { host, connection, ...headers } }, response) =>
      response.writeHead(401, 'No', { 'x-twice': ['a', 'b'] }).end(JSON.stringify(headers)),
    );
    const headers = {
      Authorization: 'Bearer b',
      'X-Workspace-Id': 'w',
      Cookie: 'c',
      Origin: 'null',
      'User-Agent': 'u',
    };
    const answer = await performBackendFetch(url, { ...GET, headers });
    expect(answer).toMatchObject({ status: 401, statusText: 'No', headers: { 'x-twice': 'a, b' } });
    expect(JSON.parse(answer.body)).toEqual({
      authorization: 'Bearer b',
      'x-workspace-id': 'w',
      'user-agent': 'Orvelle/1',
      'accept-encoding': 'gzip',
    });
    expect(logged).toEqual(['backend request dropped headers (names only): cookie, origin, user-agent']);
  });

  it.each<[string, RequestListener, number, string]>([
    ['a redirect', redirect, 60_000, 'fetch failed: unexpected redirect'],
    ['half a body', breakOff, 60_000, 'other side closed'],
    ['half a compressed body', packed(gzipSync('text').subarray(0, 14)), 60_000, 'unexpected end of file'],
    ['no answer', () => {}, 20, LATE],
    ['a body that never ends', (_, response) => response.write('a'), 100, LATE],
  ])('fails on %s, and logs no secret', async (_what, listener, timeoutMs, message) => {
    const { url } = await serve(listener);
    await expect(performBackendFetch(url, GET, timeoutMs)).rejects.toThrow(message);
    expect(logged).toEqual([`backend request failed GET /api/x ${message}`]);
  });

  it('uploads the file first, byte for byte, under the client’s own boundary', async () => {
    const { url, nextCall } = await serve();
    const file = { name: 'me.png', type: 'image/png', bytes: Uint8Array.of(0, 255, 13, 10) };
    const answer = performBackendUpload(url, {
      path: '/',
      headers: { 'Content-Type': 'x/y' },
      fields: { folder: 'f' },
      file,
    });
    const [request, response] = await nextCall();
    const headers = { 'content-type': String(request.headers['content-type']) };
    const form = await new Response(await buffer(request), { headers }).formData();
    response.end('stored');

    const sent = form.get('file') as File;
    expect([...form.keys()]).toEqual(['file', 'folder']);
    expect({ name: sent.name, type: sent.type, bytes: await sent.bytes() }).toEqual(file);
    expect((await answer).body).toBe('stored');
  });
});

describe('a stream', () => {
  function record() {
    const frames: string[] = [];
    const send = (frame: StreamFrame) => {
      if (frame.kind === 'head') frames.push(String(frame.head.status));
      else if (frame.kind === 'chunk') frames.push(Buffer.from(frame.chunk).toString());
      else frames.push(frame.kind === 'error' ? `error: ${frame.message}` : 'done');
    };
    return { frames, send };
  }

  it.each<[string, RequestListener, string[]]>([
    ['a refusal', (_, response) => response.writeHead(402).end('no credits'), ['402', 'no credits', 'done']],
    ['no content', (_, response) => response.writeHead(204).end(), ['204', 'done']],
    ['a redirect', redirect, ['error: fetch failed: unexpected redirect']],
  ])('carries %s', async (_what, listener, expected) => {
    const { frames, send } = record();
    await runBackendStream((await serve(listener)).url, GET, send, new AbortController().signal);
    expect(frames).toEqual(expected);
  });

  it('runs as long as pieces come, and ends at the first long silence', async () => {
    const { url, nextCall } = await serve();
    const { frames, send } = record();
    const arrived = (count: number) =>
      vi.waitFor(() => expect(frames).toHaveLength(count), { interval: 2, timeout: 30_000 });
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const run = runBackendStream(url, GET, send, new AbortController().signal);
    const [, response] = await nextCall();
    for (const [at, piece] of ['a', 'b', 'c'].entries()) {
      response.write(piece);
      await arrived(at + 2);
      vi.advanceTimersByTime(500_000);
    }
    vi.advanceTimersByTime(100_000);
    await run;
    expect(frames).toEqual(['200', 'a', 'b', 'c', `error: ${LATE}`]);
    expect(logged).toEqual([`backend stream failed GET /api/x ${LATE}`]);
  });

  it('gives up on a head that does not come', async () => {
    const { frames, send } = record();
    const timeouts = { connectMs: 20, idleMs: 600_000 };
    await runBackendStream((await serve()).url, GET, send, new AbortController().signal, timeouts);
    expect(frames).toEqual([`error: ${LATE}`]);
  });

  it('holds its key from an accepted start to the end of its run, and ends a cancelled one as done', async () => {
    const { url, nextCall } = await serve();
    const registry = createBackendStreamRegistry(() => url);
    const { frames, send } = record();
    registry.start('1:a', { ...GET, path: '//other.example' }, send);
    registry.start('1:a', GET, send);
    const [, response] = await nextCall();
    registry.cancel('2:a');
    registry.start('1:a', GET, send);
    expect(registry.size).toBe(1);

    registry.cancel('1:a');
    await once(response, 'close');
    await vi.waitFor(() => expect(registry.size).toBe(0), 30_000);
    expect(frames).toEqual([
      'error: backend request path must stay on the backend origin',
      'error: a stream is already running for this request id',
      'done',
    ]);
    expect(logged).toEqual([]);
  });
});
