import { expect, it } from 'vitest';
import { resolveAgentsConfig } from './agents-policy.ts';

it('switches on what was not authored, and keeps what was', () => {
  expect(resolveAgentsConfig({ markdown: false, crawlers: { training: false } })).toMatchObject({
    markdown: false,
    apiCatalog: true,
    crawlers: { namedGroups: true, search: true, userFetch: true, training: false },
  });
});

it.each([
  [undefined, { search: 'yes', aiInput: 'yes', aiTrain: 'unset' }],
  [{ aiTrain: 'no' }, { search: 'yes', aiInput: 'yes', aiTrain: 'no' }],
  [false, false],
] as const)('resolves the content signals %j', (contentSignals, expected) => {
  expect(resolveAgentsConfig({ crawlers: { contentSignals } }).crawlers.contentSignals).toEqual(expected);
});
