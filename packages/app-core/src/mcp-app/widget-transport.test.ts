import { QueryClient } from '@tanstack/react-query';
import { expect, it, vi } from 'vitest';
import type { ApiClient } from '../api/api-routes.ts';
import { queryKeys } from '../query/query-keys.ts';
import { markWidgetReadsStale } from './widget-reads.ts';
import { decideHeldCall, ownPath, widgetTransport } from './widget-transport.ts';

const answer = (body: unknown, status = 200) => Response.json(body, { status });
const gone = () => answer({ error: 'not_found' }, 404);

function connect(respond: (body: { sessionId: string }) => Response | Promise<Response>) {
  let sessions = 0;
  const $post = vi.fn(async ({ json }) => respond(json));
  const session = { $post: async () => answer({ sessionId: `s${++sessions}` }) };
  const client = {
    ai: { tools: { session, call: { $post } }, widgets: { approvals: { $post, decide: { $post } } } },
  } as unknown as ApiClient;
  const queryClient = new QueryClient();
  const transport = widgetTransport(client, queryClient, queryKeys.scope('nora', 'household'), null);
  return { ...transport, client, queryClient, $post, sessions: () => sessions };
}

it('renews a session that is gone, once for all who find it so', async () => {
  const { callTool, sessions } = connect(({ sessionId }) =>
    sessionId === 's1' ? gone() : answer({ ok: true, result: 1 }),
  );
  expect(await Promise.all([callTool('a'), callTool('b')])).toEqual([{ data: 1 }, { data: 1 }]);
  expect(sessions()).toBe(2);
});

it.each<[() => Response, string, number]>([
  [gone, 'The app answered 404.', 2],
  [() => new Response('no JSON', { status: 404 }), 'The app answered 404.', 1],
  [() => answer([]), 'The tool answered nothing.', 1],
  [() => answer({ ok: 'yes' }), 'The tool reported an error.', 1],
  [() => answer({ ok: true, result: 'tool_failed: no.' }), 'tool_failed: no.', 1],
  [() => answer({ ok: true, result: { error: 'x', message: 'No.' } }), '{"error":"x","message":"No."}', 1],
])('answers a failed read as an error, and does not keep it: %#', async (respond, error, requests) => {
  const { callTool, $post } = connect(respond);
  expect([await callTool('a'), await callTool('a')]).toEqual([{ error }, { error }]);
  expect($post).toHaveBeenCalledTimes(2 * requests);
});

it('shares a read until the books change, and joins none that set out before that', async () => {
  const slow = Promise.withResolvers<Response>();
  const { callTool, queryClient, $post } = connect(() => answer({ ok: true, result: 'after' }));
  $post.mockReturnValueOnce(slow.promise);
  const early = [callTool('a', { x: 1, y: 2 }), callTool('a', { y: 2, x: 1 })];
  await vi.waitFor(() => expect($post).toHaveBeenCalled());
  await markWidgetReadsStale(queryClient);
  const late = callTool('a', { x: 1, y: 2 });
  slow.resolve(answer({ ok: true, result: 'before' }));
  expect((await Promise.all([...early, late])).map(({ data }) => data)).toEqual([
    'before',
    'before',
    'after',
  ]);
  await callTool('a', { x: 1, y: 2 });
  expect($post).toHaveBeenCalledTimes(2);
});

const held = { runId: 'old', toolCallId: 'c', toolName: 'a', preview: { input: '', digest: 'd', items: [] } };

it('shows no held call that it could not approve', async () => {
  const { approvals } = connect(() => answer({ approval: { ...held, preview: { input: '', items: [] } } }));
  expect(await approvals.request('a', {})).toEqual({
    error: 'tool_failed: the app could not show this change.',
  });
});

it('takes a decision for accepted that is answered with a plain “OK”', async () => {
  const { client } = connect(() => new Response('OK'));
  expect(await decideHeldCall(client, held, true)).toEqual({ outcome: 'accepted' });
});

it.each([
  [409, 'stale'],
  [404, 'gone'],
  [410, 'gone'],
  [402, 'refused'],
  [500, 'failed'],
  [200, 'accepted'],
])('takes a decision answered %i as %s, and never sends it into another session', async (status, outcome) => {
  const { client, $post } = connect(() => answer({ error: 'not_found' }, status));
  expect(await decideHeldCall(client, held, true, 'd')).toEqual({ outcome });
  expect($post.mock.calls).toEqual([
    [{ json: { sessionId: 'old', toolCallId: 'c', approved: true, digest: 'd' } }],
  ]);
});

it.each([
  ['/holdings/a?b#c', '/holdings/a?b#c'],
  ['https://app.example/spending', '/spending'],
  ['//other.example/spending', null],
  ['http://app.example/spending', null],
  ['javascript:alert(1)', null],
])('finds in %s the path %s', (url, path) => {
  expect(ownPath(url, 'https://app.example/api')).toBe(path);
});
