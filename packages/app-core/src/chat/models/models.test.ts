import { parseDesktopRunnerKey } from '@orvelle/runner-protocol/model-key.ts';
import { expect, it } from 'vitest';
import { effortRowFor, seedEffortForModel } from './effort.ts';
import {
  attachmentCapabilityFor,
  supportsDocumentsFor,
  supportsImagesFor,
  toDiscoveredModels,
} from './hosted-models.ts';
import { buildDesktopProviders } from './model-options.ts';
import { buildSelection, resolveLabel, resolveSelection, seedModelId } from './model-selection.ts';
import { buildRunnerModels, parseRunnerCliModels, withRunnerSelectionPane } from './runner-models.ts';

const vendorModels = toDiscoveredModels('acme', [
  { id: 'text', images: false, contextWindow: 8000 },
  { id: 'all', label: 'All', recommended: true, documents: true, inputModalities: ['image', 'pdf'] },
]);
const context = {
  providers: buildDesktopProviders({
    connectedCliIds: ['grok', 'other', 'claude-code'],
    cloudProviders: [{ id: 'acme', name: 'Acme', kind: 'api', connected: true }],
  }),
  registryModels: [{ key: 'platform::m', provider: 'platform', modelId: 'm', label: 'House' }],
  discovered: new Map([['acme', vendorModels]]),
  runnerModels: [
    ...buildRunnerModels('grok', 'local', [{ id: 'x', name: 'X' }]),
    ...buildRunnerModels('claude-code', 'local', []),
  ],
};
const select = (key: string) => resolveSelection(key, context, parseDesktopRunnerKey);

it.each([
  [{}, undefined, 'default off low medium high'],
  [{ canDisableReasoning: false }, undefined, 'default off low medium high'],
  [{ canDisableReasoning: false }, ['low', 'xhigh'], 'default low xhigh'],
  [{ canDisableReasoning: true }, ['low'], 'default off low'],
  [{ canDisableReasoning: true }, ['none', 'low'], 'default none low'],
  [{}, [' low ', '', 'low', 'default'], 'default low'],
  [{ effortSupported: false }, undefined, ''],
  [{ effortSupported: false }, ['low'], 'default low'],
])('a pane with %j and a model with %j offer "%s"', (provider, effortLevels, expected) => {
  const { show, levels } = effortRowFor({ provider, model: { effortLevels } });
  expect([show, levels.join(' ')]).toEqual([expected !== '', expected]);
});

it('keeps a level that the next model offers, and else shows the model’s own', () => {
  const seed = (level: string) =>
    seedEffortForModel(level, { defaultEffort: 'medium' }, ['default', 'medium', 'high']);
  expect(['high', 'default', 'xhigh'].map(seed)).toEqual(['high', 'medium', 'medium']);
  expect(seedEffortForModel('high', { defaultEffort: 'medium' }, [])).toBe('default');
});

it.each([
  ['platform::m', 'House', 'cloud'],
  ['acme::all', 'Acme - All', 'cloud'],
  ['gone::m', 'gone - m', 'cloud'],
  ['grok@local@x', 'Grok - X', 'runner'],
  ['codex@local@y', 'Codex - y', 'runner'],
  ['codex@local', 'Codex', 'runner'],
  ['vendor/model@2026', 'vendor/model@2026', undefined],
])('%s reads "%s"', (key, label, backend) => {
  expect([resolveLabel(key, context, parseDesktopRunnerKey), select(key)?.backend]).toEqual([label, backend]);
});

it('commits for every row what its key resolves to, and preselects that row again', () => {
  expect(context.providers.map(({ id }) => id)).toEqual(['claude-code', 'grok', 'acme']);
  for (const pane of context.providers) {
    const rows = [...vendorModels, ...context.runnerModels].filter(({ provider }) => provider === pane.id);
    for (const row of rows) {
      const selection = buildSelection(pane, row, select('codex@local'), 'default');
      expect(selection).toStrictEqual(select(row.key));
      expect(seedModelId(selection, pane.id, rows)).toBe(row.modelId);
    }
  }
  expect(seedModelId(select('grok@local@x'), 'acme', vendorModels)).toBe('all');
});

it('shows the pane of a chosen CLI that is away, and otherwise the same list', () => {
  expect(withRunnerSelectionPane(context.providers, select('grok@local'))).toBe(context.providers);
  expect(withRunnerSelectionPane([], select('codex@local'))).toEqual([
    { id: 'codex', name: 'Codex', kind: 'runner', connected: false },
  ]);
});

it.each([
  ['acme::text', false, false, ['text'], 3200],
  ['acme::all', true, true, ['image', 'pdf', 'text'], 65_536],
  ['codex@local', true, false, [], 0],
])('knows what %s accepts', (key, images, documents, kinds, maxInlineTextBytes) => {
  expect([supportsImagesFor(key, context), supportsDocumentsFor(key, context)]).toEqual([images, documents]);
  expect(attachmentCapabilityFor(key, context)).toEqual({ kinds, anyFile: false, maxInlineTextBytes });
});

it('keeps of a CLI’s list only what is sound', () => {
  const models = [
    null,
    { id: 5, name: 'B' },
    { id: 'a', name: 'A', effortLevels: [null, ' ', 'high'], recommended: 'yes', contextWindow: 0, x: 1 },
  ];
  expect(parseRunnerCliModels({ models })).toStrictEqual([{ id: 'a', name: 'A', effortLevels: ['high'] }]);
  expect([null, [], { models: 'x' }].flatMap(parseRunnerCliModels)).toEqual([]);
});
