import type { LocalChatRequest } from '@orvelle/runner-protocol/local-api.ts';
import { expect, it, vi } from 'vitest';
import type { DriveRequest } from '../../../bridge/payloads/agents.ts';
import { createLocalDriveClient, type LocalDriveClient } from './local-drive-client.ts';

/** A status with its body, or what the connection fails with. */
type Answer = [number, BodyInit] | Error;

const REFUSED = new Error('connection refused');
const TURN = { prompt: 'Hello' } as LocalChatRequest;

function clientOver(...answers: Answer[]) {
  const requests: DriveRequest[] = [];
  async function send(request: DriveRequest) {
    const answer = answers[requests.push(request) - 1] ?? REFUSED;
    if (answer instanceof Error) throw answer;
    return new Response(answer[1], { status: answer[0] });
  }
  const info = async () => ({ token: `token${requests.length}` });
  return { client: createLocalDriveClient(info, { request: send, stream: send }), requests };
}

const answering = (body: unknown) => clientOver([200, JSON.stringify(body)]).client;
const outcomeOf = (call: Promise<unknown>) => call.catch(({ message }) => message);

const BARE: Answer = [404, ''];
const UNKNOWN: Answer = [404, '{"error":"no such route"}'];

it.each<{ answers: Answer[]; outcome?: string }>([
  { answers: [[200, '']] },
  { answers: [BARE, [200, '']] },
  { answers: [REFUSED, BARE], outcome: 'The local runner drive server is unavailable' },
  { answers: [UNKNOWN], outcome: 'no such route' },
  { answers: [[500, 'oops']], outcome: 'local drive request failed with status 500' },
])('after $answers a call ends as $outcome', async ({ answers, outcome }) => {
  const { client, requests } = clientOver(...answers);
  expect(await outcomeOf(client.putWorkspaces([]))).toBe(outcome);
  expect(requests.map(({ headers }) => headers?.Authorization)).toEqual(
    answers.map((_, attempt) => `Bearer token${attempt}`),
  );
});

it.each<[Answer[], object]>([
  [[UNKNOWN, UNKNOWN], { status: 404 }],
  [[BARE, REFUSED], { name: 'LocalDriveUnavailableError' }],
  [[[409, '{"error":"busy","runId":"r1"}']], { message: 'busy', runId: 'r1' }],
  [[new DOMException('The operation was aborted.', 'AbortError')], { name: 'AbortError' }],
])('after %j a turn fails with %j', async (answers, error) => {
  const { client, requests } = clientOver(...answers);
  await expect(client.chat(TURN).next()).rejects.toMatchObject(error);
  expect(requests).toHaveLength(answers.length);
});

it('reads frames however the bytes are cut, and ends the call when its reader leaves', async () => {
  const lines = [
    '{"type":"run.started","runId":"r","extra":1}\r',
    '',
    'not json',
    '{"type":"run.event","runId":"r"}',
    '{"type":"run.event","runId":"r","event":"€"}',
  ];
  const bytes = new TextEncoder().encode(lines.join('\n'));
  const byteByByte = (isEnding: boolean, cancel?: () => void) =>
    new ReadableStream({
      start(writer) {
        for (const byte of bytes) writer.enqueue(Uint8Array.of(byte));
        if (isEnding) writer.close();
      },
      cancel,
    });
  const cancel = vi.fn();
  const { client } = clientOver([200, byteByByte(true)], [200, byteByByte(false, cancel)]);
  const frames = [];
  for await (const frame of client.chat(TURN)) frames.push(frame);
  expect(frames).toEqual([
    { type: 'run.started', runId: 'r' },
    { type: 'run.event', runId: 'r', event: '€' },
  ]);
  for await (const _ of client.chat(TURN)) break;
  expect(cancel).toHaveBeenCalled();
});

it('reports the progress of an install and answers its last readable result', async () => {
  const result = (sent: object) => JSON.stringify({ type: 'install.result', result: sent });
  const unreadable = result({ status: 'user-managed' });
  const lines = ['{"type":"install.progress","line":"a"}', result({ status: 'installed' })];
  const { client } = clientOver(
    [200, [...lines, result({ status: 'failed' }), unreadable].join('\n')],
    [200, unreadable],
  );
  const onProgress = vi.fn();
  expect(await client.installTool('codex', onProgress)).toEqual({
    status: 'failed',
    reason: 'install failed',
  });
  expect(onProgress.mock.calls).toEqual([['a']]);
  await expect(client.installTool('codex')).rejects.toThrow('no result');
});

const HEALTH = { ok: true, version: '1', productId: 'agent', productName: 'Orvelle' };
const CHAT = { id: 'c', title: '', updatedAt: 1, modelKey: null, messages: [] };
const ENTRY = { toolId: 'grok', displayName: 'Grok', authenticated: false, connected: false };

it.each<[unknown, (client: LocalDriveClient) => Promise<unknown>, unknown]>([
  [
    { ...HEALTH, configUnreadable: 'yes', activeRuns: 1 },
    (client) => client.health(),
    { ...HEALTH, lifecycle: 'app-scoped', configUnreadable: false },
  ],
  [{ ok: true }, (client) => client.health(), 'local drive returned a malformed health response'],
  [
    { tools: [{ toolId: 'codex', authHealth: 'healthy', images: 1 }, { toolId: 'grok' }, null] },
    (client) => client.tools(),
    [{ toolId: 'codex', authHealth: 'healthy', images: false, documents: false }],
  ],
  [{ tools: [{ ...ENTRY, installed: 'true' }] }, (client) => client.catalog(), []],
  [{ status: 'not-installed', guidance: 1 }, (client) => client.connect('x'), { status: 'not-installed' }],
  [
    { status: 'connected' },
    (client) => client.connect('x'),
    'local drive returned a malformed connect result',
  ],
  [
    {
      chats: [
        { ...CHAT, handle: 'h' },
        { ...CHAT, modelKey: undefined },
      ],
    },
    (client) => client.listChats('n'),
    [CHAT],
  ],
  [
    { overrides: { a: { modelKey: 1, effort: 'low' }, b: {} } },
    (client) => client.taskOverrides(),
    { a: { effort: 'low' } },
  ],
])('reads the answer %j', async (body, ask, outcome) => {
  expect(await outcomeOf(ask(answering(body)))).toEqual(outcome);
});

it('keeps an id out of the path’s structure, and tells an unknown chat from an absent runtime', async () => {
  const { client, requests } = clientOver(UNKNOWN, BARE, BARE);
  expect(await client.readChat('a&b', '../x')).toBeNull();
  expect(requests[0]?.path).toBe('/v1/chats/..%2Fx?namespace=a%26b');
  await expect(client.readChat('n', 'x')).rejects.toThrow('unavailable');
});
