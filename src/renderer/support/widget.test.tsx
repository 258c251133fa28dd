import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { lastIdentified, readSupportIdentity } from './identity.ts';
import { startSupportWidget } from './widget.ts';

const crisp = { websiteId: 'site' };
const chatwoot = { baseUrl: 'https://help.example/', websiteToken: 'token' };

let scripts: HTMLScriptElement[];
beforeEach(() => {
  scripts = [];
  // Kept out of the document, which would fetch them.
  vi.spyOn(document.head, 'appendChild').mockImplementation((node) => {
    if (node instanceof HTMLScriptElement) scripts.push(node);
    return node;
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
  for (const name of ['$crisp', 'CRISP_WEBSITE_ID', '$chatwoot', 'chatwootSDK'] as const) delete window[name];
});

function visitCrisp(fragment: string) {
  startSupportWidget(readSupportIdentity(fragment), false, { crisp });
  return window.$crisp;
}

it('tells Crisp who is there, but not the hash', () => {
  expect(visitCrisp('#id=ada&email=a%2Bb%40home&name=Zo%C3%AB+%26+Co&hash=abc')).toEqual([
    ['set', 'user:email', ['a+b@home']],
    ['set', 'user:nickname', ['Zoë & Co']],
    ['set', 'session:data', [[['user-id', 'ada']]]],
    ['do', 'chat:open'],
  ]);
});

it('resets the widget whenever another person, or nobody, follows a known one', () => {
  const resets = ['#id=ada', '#id=ada', '#id=bo', '', '#id=&name=Ada', '#id=ada'].map(
    (fragment) => visitCrisp(fragment)?.[0]?.[1] === 'session:reset',
  );
  expect(resets).toEqual([false, false, true, true, false, false]);
});

it('prefers Chatwoot, and speaks to it once it is ready', () => {
  visitCrisp('#id=bo');
  const calls: unknown[][] = [];
  const noted =
    (name: string) =>
    (...args: unknown[]) =>
      void calls.push([name, ...args]);
  const identity = readSupportIdentity('#id=ada&name=Ada&hash=abc');
  expect(startSupportWidget(identity, false, { crisp, chatwoot })).toBe('chatwoot');
  expect(scripts[1]?.src).toBe('https://help.example/packs/js/sdk.js');

  window.chatwootSDK = { run: noted('run') };
  scripts[1]?.dispatchEvent(new Event('load'));
  window.$chatwoot = { reset: noted('reset'), setUser: noted('setUser'), toggle: noted('toggle') };
  window.dispatchEvent(new Event('chatwoot:ready'));
  expect(calls).toEqual([
    ['run', chatwoot],
    ['reset'],
    ['setUser', 'ada', { name: 'Ada', identifier_hash: 'abc' }],
    ['toggle', 'open'],
  ]);
});

it('does nothing without a provider', () => {
  expect(startSupportWidget({ id: 'ada' }, false, {})).toBeNull();
  expect([scripts, lastIdentified()]).toEqual([[], null]);
});
