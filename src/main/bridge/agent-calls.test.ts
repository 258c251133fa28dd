import { expect, it } from 'vitest';
import { productToolCalls } from './product-tools.ts';
import { projectCalls } from './projects.ts';
import { runtimeCalls } from './runtime.ts';
import { terminalCalls } from './terminals.ts';

const agentCalls = { ...runtimeCalls, ...productToolCalls, ...projectCalls, ...terminalCalls };

type Case<Expected> = [keyof typeof agentCalls, unknown[], Expected];

const terminal = { cli: 'a-cli', cols: 0, rows: 1.5 };

it.each<Case<string>>([
  ['local:ensure', ['../up', '{}'], 'spawned binary must match'],
  ['local:ensure', ['app', `${'ä'.repeat(32_768)}a`], 'op.appConfigJson exceeds the 65536-byte limit'],
  ['product-tools:ensure', [null], 'op.options requires an object'],
  ['product-tools:ensure', [{ fresh: 'yes', lane: 1 }], 'op.options does not accept "lane"'],
  ['product-tools:ensure', [{ fresh: 'yes' }], 'op.options.fresh requires a boolean'],
  ['product-tools:set-project', [], 'op.projectId requires a string'],
  ['product-tools:set-project', ['abcdefgh'], 'op.projectId is not a valid project id'],
  ['projects:folder-files', ['p'], 'op.query must be a string'],
  ['terminal:open', [{ ...terminal, folderId: null }], 'op.folderId requires a string'],
  ['terminal:resize', ['s', 80, Number.NaN], 'op.rows requires a finite number'],
])('%s refuses its input (%$)', (channel, args, message) => {
  expect(() => agentCalls[channel].check(args, 'op')).toThrow(message);
});

it.each<Case<unknown>>([
  ['product-tools:ensure', [], false],
  ['product-tools:ensure', [{ fresh: true }], true],
  ['product-tools:set-project', [null], null],
  ['terminal:open', [{ ...terminal, modelId: '', cwd: '/' }], { ...terminal, modelId: '' }],
  ['terminal:write', ['s', ''], { sessionId: 's', data: '' }],
])('%s takes %j', (channel, args, checked) => {
  expect(agentCalls[channel].check(args, 'op')).toStrictEqual(checked);
});
