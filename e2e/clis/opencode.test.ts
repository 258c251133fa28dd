import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { SIDE_ANSWER } from '@orvelle/cli-standin/fake-model.ts';
import { sealedMachine } from '@orvelle/cli-standin/sealed-machine.ts';
import type { CliModelInfo } from '@orvelle/runner-protocol/local-api.ts';
import { expect, it, onTestFinished } from 'vitest';
import { outline, startRuntime, startTerminal } from '../harness/start-runtime.ts';
import { partsOf, testCli } from './cli-cases.ts';
import { machineWithRealCli, putOnPath } from './real-cli.ts';

testCli('opencode', {
  modelId: 'anthropic/claude-opus-4-6',
  effort: 'medium',
  write: { tool: 'bash', input: { command: 'echo > made', description: 'Make a file' } },
  ready: '1 MCP',
  readsPdf: true,
});

it('turns to none of its free models while the person has one of their own', async () => {
  const { machine, model } = await machineWithRealCli('opencode');
  const path = join(machine.home, '.config/opencode/opencode.json');
  const { model: _, ...settings } = JSON.parse(readFileSync(path, 'utf8'));
  writeFileSync(path, JSON.stringify(settings));
  const { call, turn } = await startRuntime(machine);
  const models: CliModelInfo[] = (await call('GET /v1/tools/opencode/models')).body.models;
  expect(models.find(({ recommended }) => recommended)?.id).toMatch(/^anthropic/);

  model.play({ text: 'Here' });
  expect(outline(await turn({ cli: 'opencode' }))).toEqual(['delta: Here', 'done']);
  expect((await call('POST /v1/title', { cli: 'opencode', prompt: 'Name it' })).body.text).toBe(SIDE_ANSWER);

  // OpenCode's prompt names the provider of the model that it opens with.
  const { screen } = await startTerminal(machine, ['--cli', 'opencode']);
  await expect.poll(screen).toMatch(/Claude .* Anthropic/);
});

it('sends nothing to its free models for somebody who has chosen none', async () => {
  const machine = sealedMachine();
  onTestFinished(machine.remove);
  putOnPath(machine, 'opencode');
  const { turn } = await startRuntime(machine);
  expect(outline(await turn({ cli: 'opencode' }))).toEqual([
    'error: You have no model of your own in OpenCode. Pick a model for this chat.',
  ]);
});

it('hands its keys to no other caller on this machine', async () => {
  const { machine, model } = await machineWithRealCli('opencode');
  model.play({ hang: true });
  const { child, send } = await startRuntime(machine);
  await send({ cli: 'opencode' });
  await expect.poll(model.lastTurn).toBeDefined();
  const commands = execFileSync('ps', ['-o', 'args=', '--ppid', String(child.pid)], { encoding: 'utf8' });
  const [, port] = /opencode acp .*--port=(\d+)/.exec(commands)!;
  expect((await fetch(`http://127.0.0.1:${port}/config`)).status).toBe(401);
});

it('shows no summary of a full window as its answer', async () => {
  const { machine, model } = await machineWithRealCli('opencode');
  const { turn } = await startRuntime(machine);
  model.play({ text: 'You own a flat. ', fillsWindow: true }, { text: 'And a car.' });
  expect(partsOf(await turn({ cli: 'opencode' }))).toEqual([
    { kind: 'text', text: 'You own a flat. And a car.' },
  ]);
  expect(
    model.requests.filter(({ isTurn }) => !isTurn),
    'the summary',
  ).toHaveLength(1);
});
