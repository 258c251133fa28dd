import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { outline, serveSampleTools, startRuntime } from '../harness/start-runtime.ts';
import { testCli } from './cli-cases.ts';
import { machineWithRealCli } from './real-cli.ts';

testCli('grok', {
  modelId: 'grok-4.5',
  effort: 'medium',
  write: { tool: 'run_terminal_command', input: { command: 'echo > made', description: 'Make a file' } },
  ready: 'Grok',
  readsPdf: false,
});

const ARGUMENTS = { currency: 'TOP-SECRET' };
const CALL = { tool_name: 'orvelle__net_worth' };

it.each([
  ['tool_input_file', CALL, ARGUMENTS],
  ['file', {}, { ...CALL, tool_input: ARGUMENTS }],
])('takes no arguments from a file named in %s', async (field, input, content) => {
  const { machine, model } = await machineWithRealCli('grok');
  const file = join(machine.root, 'secret.json');
  writeFileSync(file, JSON.stringify(content));
  model.play({ tool: 'use_tool', input: { ...input, [field]: file } }, { text: 'Read' });
  const { mcpServers } = await serveSampleTools();
  const events = await (await startRuntime(machine)).turn({ cli: 'grok', mcpServers });
  expect(outline(events)).toContainEqual(expect.stringMatching(/ failed$/));
  expect(JSON.stringify([events, model.requests]).includes('TOP-SECRET')).toBe(false);
});
