import { afterEach, expect, it, vi } from 'vitest';
import type { IntegrationScope, IntegrationValidation } from '../api/integration-routes.ts';
import {
  defaultScope,
  missingRequiredCredentials,
  ownLabel,
  reachableScopes,
  readValidation,
  trimCredentials,
  verdictText,
} from './integration-model.ts';
import { readLanding } from './landing.ts';
import { oauthStartUrl, watchOAuthHandoff } from './oauth-handoff.ts';

afterEach(() => void vi.useRealTimers());

it.each<[IntegrationScope[], string | null, string | null, IntegrationScope[]]>([
  [['organization'], null, null, []],
  [['organization', 'user', 'project'], 'o', 'p', ['user', 'project', 'organization']],
  [['organization', 'project'], 'o', null, ['organization']],
])(
  'of %j, offers in %s/%s %j, the least shared first',
  (connectableScopes, organizationId, projectId, expected) => {
    const offered = reachableScopes({ connectableScopes }, { organizationId, projectId });
    expect([offered, defaultScope(offered)]).toEqual([expected, expected[0] ?? null]);
  },
);

it('sends blank required fields, and neither blank optional nor undeclared ones', () => {
  const field = (key: string, required: boolean) => ({ key, required, label: key, type: 'text' });
  const entry = { credentials: [field('key', true), field('constructor', true), field('url', false)] };
  const values = { key: ' k ', url: '  ', stray: 'secret' };
  expect(trimCredentials(entry, values)).toEqual({ key: 'k', constructor: '' });
  expect(missingRequiredCredentials(entry, values)).toEqual(['constructor']);
});

it.each<[Partial<IntegrationValidation> | null, string]>([
  [null, 'error validate_failed'],
  [{ checked: false }, 'ok not_verifiable'],
  [{ ok: true, probe: 'generic', identity: 'ida' }, 'ok reachable'],
  [{ ok: true, identity: 'ida' }, 'ok validated_as ida'],
  [{ ok: true, identity: '' }, 'ok validated'],
  [{ verdict: 'auth' }, 'error test_refused Mail'],
  [{ verdict: 'auth', error: 'Locked.' }, 'error Locked.'],
  [{ reason: 'refused', error: 'Locked.' }, 'error test_refused Mail'],
  [{ reason: 'unreachable' }, 'error test_unreachable Mail'],
  [{}, 'error validate_failed'],
])('reads the test %j as "%s"', (answer, expected) => {
  const t = (key: string, values = {}) => [key, ...Object.values(values)].join(' ');
  const state = readValidation(answer && { checked: true, ok: false, ...answer }, t, 'Mail');
  const words = state.status === 'ok' ? verdictText(state, t) : 'message' in state && state.message;
  expect(`${state.status} ${words}`).toBe(expected);
});

it('drops a label that only repeats the name or the account', () => {
  const labels = [' ', ' HTTPS://www.Mail// ', 'IDA', 'Work'];
  expect(labels.map((label) => ownLabel({ label, identity: 'ida' }, 'Mail'))).toEqual([
    null,
    null,
    null,
    'Work',
  ]);
});

it.each([
  ['oauth=granted', ''],
  ['redirect=//evil.example', ''],
  ['redirect=/a\\b&connect=mail', '|mail|||'],
  ['complete=c&redirect=/chat&reconnect=r&oauth=limit', 'limit||r|/chat|c'],
])('reads the landing %s as "%s"', (query, key) => {
  expect(readLanding(new URLSearchParams(query)).key).toBe(key);
});

it('names the project only for a sign-in that is filed there', () => {
  const urlFor = (scope: IntegrationScope) =>
    oauthStartUrl('https://h/api//', 'a/b', { scope, projectId: 'p' }, { surface: 'web', redirect: null });
  expect(urlFor('user')).toBe('https://h/api/ai/integrations/oauth/a%2Fb/start?scope=user&surface=web');
  expect(urlFor('project')).toContain('?scope=project&projectId=p&');
});

it('polls through failures until its deadline, and reports nothing after a stop', async () => {
  vi.useFakeTimers();
  const onCode = vi.fn();
  const failing = vi.fn(() => Promise.reject(new Error('offline')));
  watchOAuthHandoff({ poll: failing, onCode });
  await vi.advanceTimersByTimeAsync(700_000);
  expect(failing).toHaveBeenCalledTimes(300);

  const answer = Promise.withResolvers<string>();
  const slow = vi.fn(() => answer.promise);
  const stop = watchOAuthHandoff({ poll: slow, onCode });
  await vi.advanceTimersByTimeAsync(10_000);
  stop();
  answer.resolve('code');
  await vi.advanceTimersByTimeAsync(10_000);
  expect([slow.mock.calls.length, onCode.mock.calls.length]).toEqual([1, 0]);
});
