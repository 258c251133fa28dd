import { expect, it } from 'vitest';
import { makeRunnerKey, parseDesktopRunnerKey, parseModelKey, parseRunnerKey } from './model-key.ts';

it.each([
  ['p::a::b', { provider: 'p', modelId: 'a::b' }],
  ['p::', null],
  ['::m', null],
  ['platform', null],
])('reads the cloud key %s', (key, expected) => {
  expect(parseModelKey(key)).toEqual(expected);
});

it.each([
  ['claude-code', undefined, true],
  ['codex', 'a@b', true],
  ['grok', 'x', false],
  ['opencode', undefined, false],
])('a key of %s with model %s comes back whole', (connectionId, modelId, isDispatchable) => {
  const key = makeRunnerKey(connectionId, 'local', modelId);
  expect(parseDesktopRunnerKey(key)).toEqual({ connectionId, deviceId: 'local', modelId });
  expect(parseRunnerKey(key) !== null).toBe(isDispatchable);
});

it.each([
  'codex@local@',
  'codex@@m',
  '@local@m',
  'codex',
  'vendor/model@2026',
  'codex@local@a::x',
  'Codex@local',
])('%s is no runner key', (key) => {
  expect([parseRunnerKey(key), parseDesktopRunnerKey(key)]).toEqual([null, null]);
});
