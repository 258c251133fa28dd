import { testCli } from './cli-cases.ts';

testCli('claude-code', {
  modelId: 'claude-sonnet-4-6',
  effort: 'low',
  write: { tool: 'Bash', input: { command: 'echo > made' } },
  ready: '❯',
  readsPdf: true,
});
