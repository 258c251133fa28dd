import type { LocalCliCatalogEntry, LocalCliInstallResult } from '@orvelle/runner-protocol/local-api.ts';
import { SentenceError } from '@orvelle/utils/helpers/error-message.ts';
import { expect, it, vi } from 'vitest';
import { buildCliCatalogRows, cliUpdateTargets, runCliInstallAll } from './cli-catalog.ts';
import { runConnectTick, selectCliConnection, selectConnectState } from './connect-state.ts';

const entry = (facts: string, toolId = 'codex'): LocalCliCatalogEntry => ({
  toolId,
  displayName: toolId,
  installed: facts.includes('installed'),
  authenticated: facts.includes('authenticated'),
  connected: facts.includes('connected'),
  images: true,
  documents: true,
});

it.each([
  ['', 'not-installed', 'install', 'not-installed'],
  ['installed', 'needs-signin', 'update', 'awaiting-command'],
  ['installed authenticated', 'ready', 'update', 'awaiting-command'],
  ['installed connected', 'connected', 'update', 'unhealthy'],
  ['installed authenticated connected', 'connected', 'update', 'connected'],
  ['connected', 'connected', 'install', 'not-installed'],
])('a CLI that is "%s" has the card %s, offers %s, and connects from %s', (facts, state, install, step) => {
  expect(buildCliCatalogRows([entry(facts)])).toMatchObject([{ state, install }]);
  expect(selectConnectState(selectCliConnection([entry(facts)], 'codex'))).toBe(step);
});

it('never calls a CLI missing of which it has heard nothing', () => {
  const states = [undefined, null, [entry('', 'grok')]].map((entries) =>
    selectConnectState(selectCliConnection(entries, 'codex')),
  );
  expect(states).toEqual(['checking', 'waiting', 'waiting']);
});

it('connects a signed-in CLI within one poll, and no other', async () => {
  const [signedOut, ready, done] = [
    'installed',
    'installed authenticated',
    'installed authenticated connected',
  ].map((facts) => [entry(facts)]);
  const client = { catalog: vi.fn().mockResolvedValue(signedOut), connect: vi.fn().mockResolvedValue({}) };
  expect(await runConnectTick(client, 'codex')).toBe(signedOut);
  expect(client.connect).not.toHaveBeenCalled();

  client.catalog.mockResolvedValueOnce(ready).mockResolvedValueOnce(done);
  expect(await runConnectTick(client, 'codex')).toBe(done);

  client.catalog.mockResolvedValueOnce(ready).mockRejectedValueOnce(new Error());
  client.connect.mockRejectedValueOnce(new Error());
  expect(await runConnectTick(client, 'codex')).toBe(ready);
  expect(await runConnectTick(client, 'codex')).toBeNull();
});

it('updates the managed CLIs that are there, one after the other and past a failure', async () => {
  const rows = buildCliCatalogRows([
    ...['claude-code', 'other', 'codex', 'grok'].map((id) => entry('installed', id)),
    entry('', 'opencode'),
  ]);
  const steps: string[] = [];
  async function install(toolId: string): Promise<LocalCliInstallResult> {
    steps.push(toolId);
    await Promise.resolve();
    steps.push('ended');
    if (toolId === 'claude-code') throw new SentenceError('cut off');
    return toolId === 'codex' ? { status: 'user-managed', path: '/bin/codex' } : { status: 'installed' };
  }

  expect(await runCliInstallAll(install, cliUpdateTargets(rows))).toEqual({
    failed: [{ name: 'claude-code', reason: 'cut off' }],
    userManaged: ['codex'],
    installed: ['grok'],
  });
  expect(steps.join()).toBe('claude-code,ended,codex,ended,grok,ended');
});
