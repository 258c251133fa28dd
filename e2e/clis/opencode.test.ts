import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { SIDE_ANSWER } from '@orvelle/cli-standin/fake-model.ts';
import type { CliModelInfo } from '@orvelle/runner-protocol/local-api.ts';
import { expect, it } from 'vitest';
import { outline, startRuntime } from '../harness/start-runtime.ts';
import { testCli } from './cli-cases.ts';
import { machineWithRealCli } from './real-cli.ts';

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
});

it('hands its keys to no other caller on this machine', async () => {
  const { machine, model } = await machineWithRealCli('opencode');
  model.play({ hang: true });
  await (await startRuntime(machine)).send({ cli: 'opencode' });
  await expect.poll(model.lastTurn).toBeDefined();
  expect((await fetch('http://127.0.0.1:4096/config')).status).toBe(401);
});
