import { afterEach, expect, it } from 'vitest';
import { effectiveDefaultModel, stagedFallbackDefaults } from './default-model.ts';
import * as prefs from './page-chat-prefs.ts';

afterEach(() => localStorage.clear());

it('tells a "no" to web search from no answer', () => {
  prefs.writeChatWebSearch('default', false);
  localStorage.setItem('chat_search_other', 'true');
  expect(['default', 'other', 'unset'].map(prefs.readChatWebSearch)).toEqual([false, undefined, undefined]);
});

it('keeps any level in its own slot, and removes one that is switched off', () => {
  prefs.persistSlotEffort('default', 'low');
  prefs.persistSlotEffort('fallback', 'xhigh');
  expect(prefs.persistSlotEffort('default', '')).toBeNull();
  expect([localStorage.getItem('chat_effort_default'), prefs.readSlotEffort('fallback')]).toEqual([
    null,
    'xhigh',
  ]);
});

it('has stored a new default by the time it is heard', () => {
  const heard: unknown[] = [];
  const stop = prefs.onDefaultModelChanged((key) =>
    heard.push([key, localStorage.getItem('chat_model_default')]),
  );
  prefs.notifyDefaultModelChanged('a::b');
  prefs.notifyDefaultModelChanged(null);
  stop();
  expect(heard).toEqual([
    ['a::b', 'a::b'],
    [null, null],
  ]);
});

it.each([
  [{}, undefined, 'platform::m'],
  [{}, 'codex@local', 'codex@local'],
  [{ enabled: undefined }, undefined, null],
  [{ builtin: false }, undefined, null],
  [{ builtinModels: ['other'] }, undefined, null],
])('with %j and the pin %s the default is %s', (change, defaultModel, expected) => {
  const ai = { enabled: true, builtin: true, defaults: { model: 'm' }, ...change };
  expect(effectiveDefaultModel({ ai, desktop: { agents: { defaultModel } } })).toBe(expected);
});

it('stages for the runtime only a CLI, and its model only when one is pinned', () => {
  expect(['grok@local@x', 'codex@local', 'a::b', null].map(stagedFallbackDefaults)).toStrictEqual([
    { fallbackCli: 'grok', fallbackModel: 'x' },
    { fallbackCli: 'codex' },
    {},
    {},
  ]);
});
