import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';
import { expect, it, onTestFinished, vi } from 'vitest';
import { allowlistPushArm, installAllowlistPushTriggers } from './allowlist-triggers.ts';

it.each([
  [{ isPending: true, sessionResolved: true, signedIn: false }, 'none'],
  [{ isPending: false, sessionResolved: false, signedIn: false }, 'none'],
  [{ isPending: false, sessionResolved: false, signedIn: true }, 'signed-in'],
  [{ isPending: false, sessionResolved: true, signedIn: false }, 'signed-out'],
])('for %j the arm is "%s"', (session, arm) => {
  expect(allowlistPushArm(session)).toBe(arm);
});

it('pushes on each trigger, and on none once detached', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const [push, pushToFreshDaemon] = [vi.fn(), vi.fn()];
  const visibility = Object.assign(new EventTarget(), {
    visibilityState: 'hidden' as DocumentVisibilityState,
  });
  const network = new EventTarget();
  const runtime = createEmitter();
  function fireAll() {
    for (const state of ['hidden', 'visible'] as const) {
      visibility.visibilityState = state;
      visibility.dispatchEvent(new Event('visibilitychange'));
    }
    network.dispatchEvent(new Event('online'));
    vi.advanceTimersByTime(1000);
    runtime.publish();
    return [push.mock.calls.length, pushToFreshDaemon.mock.calls.length];
  }

  const triggers = { push, pushToFreshDaemon, visibility, network, onRunnerReady: runtime.subscribe };
  const detach = installAllowlistPushTriggers({ ...triggers, intervalMs: 1000 });
  expect(fireAll()).toEqual([4, 1]);
  detach();
  expect(fireAll()).toEqual([4, 1]);
});
