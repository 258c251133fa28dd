import { type OpenScreen, openScreen, type Stage, toasts } from '@orvelle/screen-tests/open-screen.tsx';
import { createClient } from '@orvelle/service-standin/test-client.ts';
import { screen, waitFor, within } from '@testing-library/react';
import { expect, it, vi } from 'vitest';

const SECRET = /orv_[0-9a-f]{48}/;

const openKeys = (prepare?: (stage: Stage) => unknown) => openScreen('/settings/developers', { prepare });
const withKey = ({ client }: Stage) => client.post('/api-keys', { name: 'Old script' });
const dialog = async (name: string) => within(await screen.findByRole('dialog', { name }));
const untilNoDialog = () => waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
const untilHeld = ({ control }: OpenScreen) =>
  waitFor(async () => expect((await control.state()).heldAnswers).toBe(1));

async function beginCreating({ main, user }: OpenScreen, name: string) {
  await user.click(await main.findByRole('button', { name: 'Create Key' }));
  const form = await dialog('Create API Key');
  await user.type(form.getByLabelText('Key Name'), name);
  return form;
}

async function revokeFirst({ main, user }: OpenScreen) {
  await user.click(await main.findByRole('button', { name: 'Row actions' }));
  await user.click(await screen.findByRole('menuitem', { name: 'Revoke' }));
  await user.click((await dialog('Revoke API Key')).getByRole('button', { name: 'Revoke Key' }));
}

it('shows a new key once, keeps it nowhere, and revokes it', async () => {
  const app = await openKeys();
  const { main, user, service, requests, queryClient, bridge } = app;
  await main.findByText('No API keys yet');
  const form = await beginCreating(app, '  Agent ');
  await user.click(form.getByText('Allow MCP access'));
  await user.dblClick(form.getByRole('button', { name: 'Create Key' }));

  const reveal = await dialog('API Key Created');
  const secret = reveal.getByText(SECRET).textContent;
  const creates = requests.filter(({ path, method }) => path === '/api-keys' && method === 'POST');
  expect(creates.map(({ body }) => body)).toEqual([{ name: 'Agent', mcp: true }]);
  await user.click(reveal.getByRole('button', { name: 'Copy' }));
  expect(await navigator.clipboard.readText()).toBe(secret);
  await user.click(reveal.getByRole('button', { name: 'Done' }));
  await untilNoDialog();

  expect((await main.findByRole('row', { name: /Agent/ })).textContent).toMatch(
    /^AgentMCPorv_\w{6}\.\.\..*NeverActive$/,
  );
  const kept = [
    document.body.innerHTML,
    queryClient
      .getQueryCache()
      .getAll()
      .map(({ state }) => state),
    queryClient
      .getMutationCache()
      .getAll()
      .map(({ state }) => state),
    vi.mocked(bridge.analytics.send).mock.calls,
    { ...localStorage, ...sessionStorage },
  ];
  expect(JSON.stringify(kept)).not.toMatch(SECRET);

  const status = async () => (await createClient(service, secret).get('/wealth/portfolio')).status;
  expect(await status()).toBe(200);
  await revokeFirst(app);
  expect((await main.findByRole('row', { name: /Revoked/ })).textContent).not.toContain('Never');
  expect(main.queryByRole('button', { name: 'Row actions' })).toBeNull();
  expect(await status()).toBe(401);
});

const SECRET_IS_LOST = /^No answer came. If the key is in the list, its secret is lost/;

it('keeps the form through every refusal, and opens blank again', async () => {
  const app = await openKeys();
  const form = await beginCreating(app, 'Agent');
  for (const [effect, body, text] of [
    ['refuse', { code: 'API_KEY_LIMIT', max: 10 }, /at most 10 API keys\. Revoke/],
    ['refuse', { code: 'API_KEY_DAILY_LIMIT', limit: 20 }, /at most 20 API keys a day/],
    ['refuse', { code: 'API_KEY_LIMIT', error: 'Not now.' }, 'Not now.'],
    ['refuse', { code: 'ODD' }, 'Failed to create API key'],
    ['answer', { name: 'No secret' }, SECRET_IS_LOST],
  ] as const) {
    await app.control.fault({ method: 'POST', path: '/api-keys', effect, status: 403, body });
    await app.user.type(form.getByLabelText('Key Name'), '{Enter}');
    await form.findByText(text);
  }
  await app.control.fault({ method: 'POST', path: '/api-keys', effect: 'lose' });
  await app.user.type(form.getByLabelText('Key Name'), '{Enter}');
  // The key was made, but its secret was lost with the answer. The list shows it, so that it can be revoked.
  await app.main.findByText('Agent');
  await form.findByText(SECRET_IS_LOST);
  await app.user.click(form.getByRole('button', { name: 'Cancel' }));
  await untilNoDialog();

  const next = await beginCreating(app, ' ');
  expect(next.queryByText(SECRET_IS_LOST)).toBeNull();
  expect(next.getByRole<HTMLButtonElement>('button', { name: 'Create Key' }).disabled).toBe(true);
});

it('lets a late revoke close no other dialog, and a late create still show its secret', async () => {
  const app = await openKeys(withKey);
  const { user, control } = app;
  await control.fault({ method: 'DELETE', path: '/api-keys/*', effect: 'hold' });
  await revokeFirst(app);
  await untilHeld(app);
  await user.keyboard('{Escape}');
  await untilNoDialog();
  const form = await beginCreating(app, 'Agent');
  await control.order('release-answers');
  await waitFor(() => expect(toasts()).toEqual(['API key revoked']));

  await control.fault({ method: 'POST', path: '/api-keys', effect: 'hold' });
  await user.click(form.getByRole('button', { name: 'Create Key' }));
  await untilHeld(app);
  await user.keyboard('{Escape}');
  await untilNoDialog();
  await control.order('release-answers');
  (await dialog('API Key Created')).getByText(SECRET);
});

it.each<[string, { effect: 'disconnect' } | { effect: 'answer'; body: { apiKeys: [] } }]>([
  ['cannot look', { effect: 'disconnect' }],
  ['finds no such key', { effect: 'answer', body: { apiKeys: [] } }],
])('finds a lost revoke in the list, and is in doubt while it %s', async (_, fault) => {
  const app = await openKeys(withKey);
  const { main, user, control } = app;
  await main.findByText('Old script');
  await control.fault({ method: 'DELETE', path: '/api-keys/*', effect: 'drop', times: 'always' });
  await control.fault({ method: 'GET', path: '/api-keys', ...fault });
  await revokeFirst(app);
  await waitFor(() => expect(toasts()).toEqual([expect.stringMatching(/^We could not tell whether/)]));
  await user.click((await dialog('Revoke API Key')).getByRole('button', { name: 'Revoke Key' }));
  await main.findByRole('row', { name: /Revoked/ });
  await waitFor(() => expect(toasts()).toContain('API key revoked'));
});

it('shows no secret that arrives after the sign-out', async () => {
  const app = await openKeys();
  await app.control.fault({ method: 'POST', path: '/api-keys', effect: 'hold' });
  await beginCreating(app, 'Agent{Enter}');
  await untilHeld(app);
  await app.user.keyboard('{Escape}');
  await app.user.click(await screen.findByRole('button', { name: /Nora Lindqvist/ }));
  await app.user.click(await screen.findByRole('menuitem', { name: 'Sign out' }));
  await screen.findByTestId('login-signin');
  await app.control.order('release-answers');
  await expect(screen.findByText(SECRET, {}, { timeout: 1_000 })).rejects.toThrow();
});

it('tells a failed read from having no keys, also beside the keys it last read', async () => {
  const failReads = ({ control }: Stage) =>
    control.fault({ method: 'GET', path: '/api-keys', effect: 'refuse', status: 500, times: 'always' });
  const app = await openKeys((stage) => Promise.all([withKey(stage), failReads(stage)]));
  const { main, user, control } = app;
  await main.findByText('Could not load your API keys.');
  expect(main.queryByText('No API keys yet')).toBeNull();
  await control.order('clear-faults');
  await user.click(main.getByRole('button', { name: 'Try again' }));
  await main.findByText('Old script');

  await control.fault({ method: 'DELETE', path: '/api-keys/*', effect: 'disconnect' });
  await revokeFirst(app);
  await waitFor(() => expect(toasts()).toEqual(['Failed to revoke API key']));
  await failReads(app);
  await user.click((await dialog('Revoke API Key')).getByRole('button', { name: 'Revoke Key' }));
  await main.findByText('Could not load your API keys.');
  main.getByText('Old script');
});
