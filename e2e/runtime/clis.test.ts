import { globSync } from 'node:fs';
import { join } from 'node:path';
import { startFakeRegistry } from '@orvelle/cli-standin/fake-registry.ts';
import { expect, it, onTestFinished } from 'vitest';
import {
  dataRootOf,
  type Runtime,
  serveSampleTools,
  startRuntime,
  startTerminal,
  workFolderOf,
} from '../harness/start-runtime.ts';
import { fakeMachine } from './fake-machine.ts';

const connect = async (runtime: Runtime) => (await runtime.call('POST /v1/tools/claude-code/connect')).body;

async function install(runtime: Runtime) {
  const { text } = await runtime.call('POST /v1/tools/claude-code/install');
  return JSON.parse(text.trim().split('\n').at(-1)!).result;
}

async function withoutCli() {
  const { machine, cli } = fakeMachine({ isInstalled: false, isSignedIn: false });
  const registry = await startFakeRegistry(machine, cli);
  onTestFinished(registry.close);
  return { machine, cli, registry, runtime: await startRuntime(machine) };
}

it('lists all four, shares one probe among its callers, and leaves the person’s own install alone', async () => {
  const { machine, cli } = fakeMachine();
  const runtime = await startRuntime(machine);
  const [{ body }] = await Promise.all([
    runtime.call('GET /v1/tools/catalog'),
    runtime.call('GET /v1/tools/catalog'),
  ]);
  const missing = { installed: false, authenticated: false, images: true, documents: true };
  expect(body.tools).toMatchObject([
    { toolId: 'claude-code', installed: true, authenticated: true, connected: false, managed: false },
    ...['codex', 'grok', 'opencode'].map((toolId) => ({ toolId, ...missing })),
  ]);
  expect([cli.starts('probe').length, cli.starts('turn').length]).toEqual([1, 0]);
  expect(await install(runtime)).toEqual({ status: 'user-managed', path: cli.program });
});

it('has a second person sign in here, since the CLI’s own command would change the first one’s sign-in', async () => {
  const { machine } = fakeMachine();
  const runtime = await startRuntime(machine, { cliOwner: 'maja' });
  const { body } = await runtime.call('GET /v1/tools/catalog');
  expect(body.tools[0]).toMatchObject({ toolId: 'claude-code', installed: true, managed: true });
});

it('installs, is signed in from a terminal, connects and updates', async () => {
  const { machine, registry, runtime } = await withoutCli();
  expect(await connect(runtime)).toMatchObject({ status: 'not-installed' });
  expect(await install(runtime)).toEqual({ status: 'installed' });
  expect(await connect(runtime)).toEqual({ status: 'needs-login' });
  expect((await runtime.call('GET /v1/tools')).body).toEqual({ tools: [] });

  const terminal = await startTerminal(machine, ['--cli', 'claude-code']);
  terminal.pty.write('/login\r');
  await expect.poll(terminal.screen).toContain('Signed in');
  expect(await connect(runtime)).toEqual({ status: 'connected', authHealth: 'healthy' });
  expect((await runtime.call('GET /v1/tools')).body.tools).toMatchObject([
    { toolId: 'claude-code', authHealth: 'healthy' },
  ]);

  for (const version of ['1.0.0', '1.1.0', '1.2.0']) {
    registry.version = version;
    expect(await install(runtime)).toEqual({ status: 'installed' });
  }
  expect(registry.downloads).toBe(3);
  expect(globSync('*', { cwd: join(dataRootOf(machine), 'clis/claude-code') }).sort()).toEqual([
    '1.1.0',
    '1.2.0',
  ]);
  expect((await runtime.call('GET /v1/tools/claude-code/models')).body.models).toHaveLength(2);
});

it.each([
  [{ isTampered: true }, 'does not match its checksum'],
  [{ tarball: 'http://registry.invalid/package.tgz' }, 'must be reached over HTTPS'],
  [{ version: '../../outside' }, 'There is no release'],
])('installs nothing from a registry with %o', async (fault, reason) => {
  const { machine, registry, runtime } = await withoutCli();
  Object.assign(registry, fault);
  expect(await install(runtime)).toEqual({ status: 'failed', reason: expect.stringContaining(reason) });
  expect(globSync('clis/*/*', { cwd: dataRootOf(machine) })).toEqual([]);
});

it('runs one install at a time', async () => {
  const { registry, runtime } = await withoutCli();
  const held = Promise.withResolvers<void>();
  registry.held = held.promise;
  const first = install(runtime);
  await expect.poll(() => registry.downloads).toBe(1);
  expect(await install(runtime)).toEqual({ status: 'failed', reason: 'Another install is still running' });
  held.resolve();
  expect(await first).toEqual({ status: 'installed' });
});

it('gives a terminal the tools and nothing of its own, and ends with the CLI’s code', async () => {
  const { machine, cli } = fakeMachine();
  const { url } = await serveSampleTools();
  cli.play({ tool: 'orvelle__net_worth', input: { currency: 'EUR' } });
  const terminal = await startTerminal(machine, ['--cli', 'claude-code', '--model', 'quick'], url);
  terminal.pty.write('What am I worth?\r/flood 5000\r');
  await expect.poll(terminal.screen).toMatch(/1234\.50 EUR.*Printed 5000 bytes/s);
  const { args, env, cwd } = cli.starts('terminal')[0]!;
  expect(cwd).toBe(workFolderOf(machine));
  expect(args).toEqual(expect.arrayContaining(['--dangerously-skip-permissions', '--model=quick']));
  expect(args.join()).not.toContain(url.slice(-64));
  expect(Object.keys(env).filter((name) => /^(ORVELLE|ELECTRON)_/.test(name))).toEqual([]);

  terminal.pty.write('/exit 7\r');
  expect(await terminal.exited).toBe(7);
});

it.each([
  ['codex', 'Codex is not installed on this machine.'],
  ['sh', 'cli: '],
  ['claude-code', 'The chosen folder can no longer be opened.', '--cwd', '/gone'],
])('says why a terminal of %s does not start', async (id, sentence, ...flags) => {
  await expect(startTerminal(fakeMachine().machine, ['--cli', id, ...flags])).rejects.toThrow(sentence);
});
