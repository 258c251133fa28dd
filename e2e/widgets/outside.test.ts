import { join } from 'node:path';
import { getToolUiResourceUri, RESOURCE_MIME_TYPE } from '@modelcontextprotocol/ext-apps/app-bridge';
import type { CallToolRequest } from '@modelcontextprotocol/sdk/types.js';
import { connectWithBearer } from '@orvelle/service-standin/mcp/test-assistant.ts';
import { type Service, startService } from '@orvelle/service-standin/service.ts';
import { signIn, type TestClient } from '@orvelle/service-standin/test-client.ts';
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';
import { euros, NOW, portfolioOf } from '../dashboard/dashboard-page.ts';
import { takePicture } from '../harness/look.ts';
import { openBuiltPage } from '../harness/open-built-page.ts';

type Call = CallToolRequest['params'];

/** The workspace that is asked about. An outside assistant would otherwise look at the person's own books. */
const workspace = 'Lindqvist household';

let service: Service;
let nora: TestClient;
let assistant: Awaited<ReturnType<typeof connectWithBearer>>;
let host: Awaited<ReturnType<typeof openBuiltPage>>;
let losesNextAnswer = false;
const calls: Call[] = [];
const links: string[] = [];
const errors: string[] = [];

beforeAll(async () => {
  service = await startService({ now: NOW });
  nora = await signIn(service, 'nora');
  assistant = await connectWithBearer(`${service.origin}/api/mcp`, nora.bearer);
  host = await openBuiltPage({ root: join(import.meta.dirname, 'outside-host'), configFile: false });
  await host.page.exposeFunction('linkWasOpened', (url: string) => links.push(url));
  await host.page.exposeFunction('callTool', async (call: Call) => {
    calls.push(call);
    const result = await assistant.callTool(call);
    if (!losesNextAnswer) return result;
    losesNextAnswer = false;
    throw new Error('The connection broke');
  });
  host.page.on('pageerror', (error) => errors.push(error.message));
  host.page.on('console', (line) => {
    if (line.type() === 'error' && !line.location().url.endsWith('favicon.ico')) errors.push(line.text());
  });
});
afterEach(() => expect(errors.splice(0)).toEqual([]));
afterAll(() => Promise.all([host.close(), assistant.close(), service.close()]));

const frame = () => host.page.frameLocator('iframe');
const shows = (text: string) => frame().getByText(text).first().waitFor();
const press = (name: string) => frame().getByRole('button', { name, exact: true }).first().click();

/** Shows the page that belongs to a tool, still waiting for the result of its call. */
async function frameFor(name: string, passesCallsOn = true) {
  const tool = (await assistant.listTools()).tools.find((each) => each.name === name)!;
  const [page] = (await assistant.readResource({ uri: getToolUiResourceUri(tool)! })).contents;
  expect(page?.mimeType).toBe(RESOURCE_MIME_TYPE);
  await host.page.goto(host.url);
  const { text: html } = page as { text: string };
  await host.page.evaluate(([html, passesCallsOn]) => window.showWidget(html, passesCallsOn), [
    html,
    passesCallsOn,
  ] as const);
  await frame().getByRole('status', { name: 'Loading' }).waitFor();
}

/** Gives the page a result, and after that the arguments. A host may send them in this order. */
async function show(name: string, input: Record<string, unknown>, stored?: unknown, passesCallsOn?: boolean) {
  await frameFor(name, passesCallsOn);
  const result = stored ?? (await assistant.callTool({ name, arguments: input }));
  await host.page.evaluate(
    async (text) => {
      const [result, input] = JSON.parse(text);
      await window.hostBridge.sendToolResult(result);
      await window.hostBridge.sendToolInput({ arguments: input });
    },
    JSON.stringify([result, input]),
  );
  return result;
}

it('draws a result, reads its other half in the same workspace, and follows the host', async () => {
  await show('wealth_history', { workspace, period: '3M' });
  await shows(euros((await portfolioOf(nora)).netWorth.base));
  await frame().getByRole('tab', { name: '5Y' }).click();
  await expect
    .poll(() => calls.at(-1))
    .toMatchObject({ name: 'wealth_history', arguments: { workspace, period: '5Y' } });
  await frame().locator('[aria-busy=false]').waitFor();
  await takePicture(host.page, 'widgets/outside-light');

  await host.page.evaluate(() => window.hostBridge.setHostContext({ theme: 'dark', locale: 'de-DE' }));
  await frame().locator('html.dark').getByText('as of 26.12.2026').waitFor();
  await takePicture(host.page, 'widgets/outside-dark');
});

it.each([
  ['wealth_get', { holding: 'World index fund' }, 'Open holding', '/holdings/'],
  ['wealth_incomplete', {}, 'Open', '/holdings/'],
  ['wealth_spending', {}, 'Open spending', '/spending'],
])('has the host open the link of %s', async (name, input, label, route) => {
  await show(name, { ...input, workspace });
  await press(label);
  await expect.poll(() => links.at(-1)).toContain(service.origin + route);
  links.length = 0;
});

it('commits a preview once, also after a lost answer', async () => {
  const netWorth = async () => Number((await portfolioOf(nora)).netWorth.base);
  const before = await netWorth();
  const input = {
    workspace,
    holding: 'Rainy-day savings',
    action: 'deposit',
    amount: '500',
    idempotency_key: 'once',
    preview: true,
  };
  const preview = await show('wealth_record', input);
  await shows('Review this change');
  await takePicture(host.page, 'widgets/outside-preview');
  expect(await netWorth()).toBe(before);
  losesNextAnswer = true;
  await press('Confirm');
  await shows('This may have gone through.');

  await show('wealth_record', input, preview);
  await press('Confirm');
  await frame().getByRole('group', { name: 'Saved' }).waitFor();
  expect(await netWorth()).toBeCloseTo(before + 500);
});

it('does not doubt that nothing was changed where the assistant passes no calls on', async () => {
  const input = { workspace, holding: 'Family car', action: 'valuation', amount: 1, idempotency_key: 'no' };
  await show('wealth_record', { ...input, preview: true }, undefined, false);
  await press('Confirm');
  await shows('The change was not made.');
  await shows('Ask for it in the chat instead.');
});

it('takes back an invitation with the code of its preview', async () => {
  const invite = {
    name: 'wealth_workspace_invite',
    arguments: { workspace, email: 'elin@lindqvist.example' },
  };
  const { code } = (await assistant.callTool(invite)).structuredContent as { code: string };
  await assistant.callTool({ ...invite, arguments: { ...invite.arguments, approval_code: code } });
  await show('list_organization_members', { workspace });
  await press('Cancel invitation');
  await press('Confirm');
  await shows('No open invitations.');
});

it('says when a call was refused or cancelled, and serves no other file', async () => {
  await show('wealth_get', { workspace: 'Nowhere', holding: 'A' });
  await shows('You are not a member of that workspace.');
  await frameFor('list_received_invitations');
  await host.page.evaluate(() => window.hostBridge.sendToolCancelled({}));
  await shows('This request was cancelled.');

  expect((await assistant.listResources()).resources).toHaveLength(7);
  await expect(assistant.readResource({ uri: 'ui://orvelle/../renderer/index.html' })).rejects.toThrow(
    'no such',
  );
});
