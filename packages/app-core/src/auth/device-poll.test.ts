import { afterEach, expect, it, vi } from 'vitest';
import { delay, nextDevicePollResult } from './device-poll.ts';

afterEach(() => void vi.useRealTimers());

it.each([
  [
    { accessToken: 'bearer', errorCode: 'authorization_pending' },
    { kind: 'success', accessToken: 'bearer' },
  ],
  [{ accessToken: '', errorCode: 'authorization_pending' }, { kind: 'pending' }],
  [{ errorCode: 'slow_down' }, { kind: 'slow_down', nextInterval: 15 }],
  [{ errorCode: 'invalid_grant' }, { kind: 'error', errorKey: 'error_generic' }],
  [{}, { kind: 'error', errorKey: 'error_generic' }],
])('goes on from %o', (answer, result) => {
  expect(nextDevicePollResult({ ...answer, interval: 10 })).toEqual(result);
});

it('ends a wait at the abort, and leaves no timer', async () => {
  vi.useFakeTimers();
  const flow = new AbortController();
  const waiting = delay(5, flow.signal);
  flow.abort();
  await waiting;
  await delay(5, flow.signal);
  expect(vi.getTimerCount()).toBe(0);
});
