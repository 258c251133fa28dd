import { config } from '@orvelle/config/app-config.ts';
import { afterEach, expect, it } from 'vitest';
import type { AnalyticsMessage } from '../../../bridge/payloads/desktop.ts';
import {
  ANONYMOUS_ID_KEY,
  createDesktopAnalytics,
  type DesktopAnalyticsOptions,
} from './create-desktop-analytics.ts';
import { analyticsEnabled } from './desktop-analytics.ts';

const ada = { id: 'ada', optedOut: false };
const storedId = () => localStorage.getItem(ANONYMOUS_ID_KEY);

function start(options: Partial<DesktopAnalyticsOptions> = {}) {
  const sent: AnalyticsMessage[] = [];
  const analytics = createDesktopAnalytics({
    enabled: true,
    storage: localStorage,
    send: (message) => sent.push(message),
    ...options,
  });
  const story = () =>
    sent.map((message) => `${message.kind === 'capture' ? message.event : 'identify'} ${message.distinctId}`);
  return { analytics, sent, story };
}

afterEach(() => localStorage.clear());

it.each([
  ['https://orvelle.example/api', config.analytics, true],
  ['http://127.0.0.1:4000/api', { ...config.analytics, enableInDev: true }, false],
  ['not an address', config.analytics, false],
  ['https://orvelle.example/api', { ...config.analytics, posthog: undefined }, false],
])('decides for %s whether to report (case %#)', (apiUrl, settings, expected) => {
  expect(analyticsEnabled(apiUrl, settings)).toBe(expected);
});

it('joins the anonymous history to the user once, and reports a sign-in that came first', () => {
  localStorage.setItem(ANONYMOUS_ID_KEY, 'device');
  const { analytics, sent, story } = start();
  analytics.setUser(null);
  analytics.pageview('/login');
  analytics.signedIn('earlier');
  analytics.signedIn('device');
  analytics.setUser(ada);
  analytics.setUser(ada);
  expect(story()).toEqual(['$pageview device', 'identify ada', 'login ada']);
  expect(sent).toMatchObject([
    { identified: false, properties: { $pathname: '/login', $current_url: '/login' } },
    { anonymousId: 'device' },
    { identified: true, properties: { method: 'device', platform: 'desktop' } },
  ]);
});

it('counts whoever comes after a sign-out apart', () => {
  localStorage.setItem(ANONYMOUS_ID_KEY, 'device');
  const { analytics, sent } = start();
  analytics.setUser(ada);
  analytics.setUser(null);
  expect(storedId()).toBeNull();
  analytics.track('opened');
  expect(storedId()).toMatch(/^[\da-f-]{36}$/);
  expect(sent.at(-1)?.distinctId).toBe(storedId());
});

it('is silent while the user has opted out, and does not catch up afterwards', () => {
  const { analytics, story } = start();
  analytics.signedIn('device');
  analytics.setUser({ ...ada, optedOut: true });
  analytics.pageview('/holdings');
  expect(story()).toEqual([]);
  analytics.setUser(ada);
  expect(story()).toEqual(['identify ada']);
});

it('is silent while it does not know whose bearer it holds', () => {
  const { analytics, story } = start({ mayHoldBearer: () => true });
  analytics.setUser(null);
  analytics.pageview('/login');
  expect(story()).toEqual([]);
  analytics.setUser(ada);
  analytics.pageview('/holdings');
  expect(story()).toEqual(['identify ada', '$pageview ada']);
});

it('neither sends nor stores when it is off', () => {
  const { analytics, sent } = start({ enabled: false });
  analytics.track('opened');
  analytics.setUser(ada);
  analytics.signedIn('device');
  expect([sent, storedId()]).toEqual([[], null]);
});

it('keeps one id for the page when storage refuses, and lets no address out', () => {
  const refuse = () => {
    throw new Error('denied');
  };
  const { analytics, sent } = start({ storage: { getItem: refuse, setItem: refuse, removeItem: refuse } });
  analytics.track('opened');
  analytics.pageview('/ada@orvelle.example');
  expect(sent[1]).toMatchObject({ distinctId: sent[0]?.distinctId, properties: { $pathname: 'REDACTED' } });
});
