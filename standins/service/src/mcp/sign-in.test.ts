import { UnauthorizedError } from '@modelcontextprotocol/sdk/client/auth.js';
import { parseUserAgent } from '@orvelle/utils/helpers/user-agent.ts';
import { afterAll, expect, it } from 'vitest';
import type { PersonId } from '../people.ts';
import { startService } from '../service.ts';
import { createClient, exchange, signIn } from '../test-client.ts';
import { keyed } from '../tools/test-tools.ts';
import { booksOf } from '../wealth/test-books.ts';
import {
  approvalPageOf,
  beginSignIn,
  CALLBACK_URL,
  connectWithBearer,
  decideOnPage,
} from './test-assistant.ts';

const service = await startService();
const { origin } = service;
const url = `${origin}/api/mcp`;
afterAll(service.close);

async function signedInAssistant(person: PersonId, callbackUrl?: string, name?: string) {
  const { pageUrl, finish, kept } = await beginSignIn(url, { callbackUrl, name });
  return {
    assistant: await finish(await decideOnPage(pageUrl, 'approved', person)),
    token: kept.tokens!.access_token,
  };
}

const status = { name: 'wealth_status' };

it.each([CALLBACK_URL, 'cursor://anysphere.cursor-mcp/oauth/callback', 'https://assistant.example/callback'])(
  'signs an assistant in that answers at %s, as the chosen person',
  async (callbackUrl) => {
    const { assistant } = await signedInAssistant('emil', callbackUrl);
    expect(await assistant.callTool(status)).toMatchObject({
      structuredContent: { workspace: { id: 'workspace-emil' } },
    });
  },
);

it.each([
  ['Claude Code (orvelle)', 'Claude-Code-orvelle'],
  ['Chrome/120 助手', 'Chrome-120'],
  ['1st helper', 'Assistant-1st-helper'],
])('lists the device of “%s” as %s', async (name, shown) => {
  const theo = await signIn(service, 'theo');
  await signedInAssistant('theo', undefined, name);
  const { body } = await theo.get<{ userAgent?: string }[]>('/auth/list-sessions');
  expect(body.map(({ userAgent }) => parseUserAgent(userAgent).browser)).toContain(shown);
});

it('lets a token and a key record in the books, and the token open nothing else', async () => {
  const nora = await signIn(service);
  const { key } = (await nora.post<{ key: string }>('/api-keys', { name: 'Agent', mcp: true })).body;
  const { assistant, token } = await signedInAssistant('nora');
  for (const [index, client] of [assistant, await connectWithBearer(url, key)].entries()) {
    const before = await booksOf(nora).netWorth();
    expect((await client.listTools()).tools).toContainEqual(
      expect.objectContaining({ name: 'wealth_record' }),
    );
    const change = {
      workspace: 'Lindqvist household',
      holding: 'Family car',
      action: 'valuation',
      amount: 19_000 + index,
    };
    await client.callTool({ name: 'wealth_record', arguments: keyed(change) });
    expect(await booksOf(nora).netWorth()).not.toBe(before);
  }

  const elsewhere = ['/wealth/portfolio', '/api-keys', '/ai/models', '/auth/list-sessions'];
  const answers = await Promise.all(elsewhere.map((path) => createClient(service, token).get(path)));
  expect(answers.map((answer) => answer.status)).toEqual([401, 401, 401, 401]);
});

it('ends an open connection with its key, and with the device that the person signs out', async () => {
  const jonas = await signIn(service, 'jonas');
  const { id, key } = (
    await jonas.post<{ id: string; key: string }>('/api-keys', { name: 'Agent', mcp: true })
  ).body;
  const withKey = await connectWithBearer(url, key);
  const { assistant } = await signedInAssistant('jonas');

  await jonas.delete(`/api-keys/${id}`);
  await expect(withKey.callTool(status)).rejects.toMatchObject({ code: 401 });
  await assistant.callTool(status);
  await jonas.post('/auth/revoke-other-sessions');
  await expect(assistant.callTool(status)).rejects.toThrow(UnauthorizedError);
});

it('is one signed-in device however often it signs in, and none once it has signed out', async () => {
  const vera = await signIn(service, 'vera');
  const devices = async () =>
    (await vera.get<{ userAgent?: string }[]>('/auth/list-sessions')).body.filter(
      ({ userAgent }) => userAgent === 'Test-assistant',
    ).length;
  const first = await beginSignIn(url);
  await first.finish(await decideOnPage(first.pageUrl, 'approved', 'vera'));
  const again = await beginSignIn(url, { client: first.kept.client });
  const assistant = await again.finish(await decideOnPage(again.pageUrl, 'approved', 'vera'));
  await assistant.callTool(status);
  expect(await devices()).toBe(1);

  const token = again.kept.tokens!.access_token;
  const form = new URLSearchParams({ token, client_id: again.kept.client!.client_id });
  expect((await exchange(`${origin}/api/auth/oauth2/revoke`, 'POST', form)).status).toBe(200);
  await expect(assistant.callTool(status)).rejects.toThrow(UnauthorizedError);
  expect(await devices()).toBe(0);
});

it('gives nothing for a no, a changed request, a foreign form or a code without its verifier', async () => {
  const { pageUrl, finish, kept } = await beginSignIn(url, { name: '<b>Shady</b>' });
  const denied = new URL(await decideOnPage(pageUrl, 'denied'));
  expect(Object.fromEntries(denied.searchParams)).toEqual({
    error: 'access_denied',
    state: 'kept-state',
    iss: `${origin}/api/auth`,
  });

  const approvalPage = await approvalPageOf(pageUrl);
  expect((await exchange(approvalPage)).body).toContain('&lt;b&gt;Shady&lt;/b&gt;');
  const form = new URLSearchParams({ decision: 'approved', person: 'nora' });
  const rerouted = approvalPage.replace('localhost', 'thief.example');
  expect((await exchange(rerouted, 'POST', form, { origin })).status).toBe(400);
  expect((await exchange(approvalPage, 'POST', form, { origin: 'https://thief.example' })).status).toBe(403);

  kept.verifier = 'x'.repeat(43);
  await expect(finish(await decideOnPage(pageUrl, 'approved'))).rejects.toThrow('code verification failed');
});
