import { expect, it } from 'vitest';
import { startRuntime } from '../harness/start-runtime.ts';
import { testCli } from './cli-cases.ts';
import { machineWithRealCli } from './real-cli.ts';

testCli('opencode', {
  modelId: 'anthropic/claude-opus-4-6',
  effort: 'medium',
  write: { tool: 'bash', input: { command: 'echo > made', description: 'Make a file' } },
  ready: '1 MCP',
  readsPdf: true,
});

it('hands its keys to no other caller on this machine', async () => {
  const { machine, model } = await machineWithRealCli('opencode');
  model.play({ hang: true });
  await (await startRuntime(machine)).send({ cli: 'opencode' });
  await expect.poll(model.lastTurn).toBeDefined();
  expect((await fetch('http://127.0.0.1:4096/config')).status).toBe(401);
});
