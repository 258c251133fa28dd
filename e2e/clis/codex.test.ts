import { testCli } from './cli-cases.ts';

testCli('codex', {
  modelId: 'gpt-6-sol',
  effort: 'medium',
  write: {
    tool: 'exec',
    input: 'await tools.apply_patch("*** Begin Patch\\n*** Add File: made\\n+x\\n*** End Patch")',
  },
  ready: 'GPT',
  readsPdf: false,
});
