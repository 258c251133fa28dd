import type { SessionAnswer, SignedInUser } from '@orvelle/app-core/auth/auth-context.ts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { deviceSignIn } from './device-sign-in.ts';

const { device, signedIn } = vi.hoisted(() => ({
  device: { code: vi.fn(), token: vi.fn() },
  signedIn: vi.fn(),
}));
vi.mock('../../lib/auth-client.ts', () => ({ authClient: { device }, CLIENT_ID: 'desktop' }));
vi.mock('../../lib/analytics/desktop-analytics.ts', () => ({ desktopAnalytics: { signedIn } }));
vi.mock('../../lib/bridge.ts', () => ({
  bridge: { auth: { setToken: async () => {} }, openExternal: async () => {} },
}));

const SIGNED_IN: SessionAnswer = { known: true, user: { id: 'nora' } as SignedInUser };

beforeEach(() => {
  vi.resetAllMocks();
  vi.useFakeTimers({ now: 0 });
  device.code.mockResolvedValue({ data: { user_code: 'KHTW-PVRD', verification_uri: 'https://a.example' } });
  device.token.mockResolvedValue({ data: { access_token: 'bearer' } });
});
afterEach(() => void vi.useRealTimers());

async function run(refresh: (flow: AbortController) => SessionAnswer, flow = new AbortController()) {
  const outcome = deviceSignIn({ signal: flow.signal, showCode() {}, refresh: async () => refresh(flow) });
  await vi.runAllTimersAsync();
  return outcome;
}

it('polls every five seconds, and five more after each "slow down"', async () => {
  const codes = ['authorization_pending', 'slow_down', 'slow_down', 'authorization_pending', 'access_denied'];
  const polledAt: number[] = [];
  device.token.mockImplementation(async () => {
    polledAt.push(Date.now() / 1000);
    return { error: { error: codes.shift() } };
  });
  expect(await run(() => SIGNED_IN)).toBe('error_denied');
  expect(polledAt).toEqual([5, 10, 20, 35, 50]);
});

it('counts the sign-in although the user’s arrival ends the flow', async () => {
  const outcome = await run((flow) => {
    flow.abort();
    return SIGNED_IN;
  });
  expect([outcome, signedIn.mock.calls]).toEqual([null, [['device']]]);
});

it.each<SessionAnswer>([{ known: false }, { known: true, user: null }])(
  'fails when the new bearer reads as %o',
  async (answer) => {
    expect([await run(() => answer), signedIn.mock.calls]).toEqual(['error_generic', []]);
  },
);

it('takes no bearer that comes after a cancel', async () => {
  const flow = new AbortController();
  const refresh = vi.fn(() => SIGNED_IN);
  device.token.mockImplementation(async () => {
    flow.abort();
    return { data: { access_token: 'bearer' } };
  });
  expect([await run(refresh, flow), refresh.mock.calls]).toEqual([null, []]);
});
