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
  const focus = createEmitter();
  const network = new EventTarget();
  const runtime = createEmitter();
  function fireAll() {
    focus.publish();
    network.dispatchEvent(new Event('online'));
    vi.advanceTimersByTime(1000);
    runtime.publish();
    return [push.mock.calls.length, pushToFreshDaemon.mock.calls.length];
  }

  const detach = installAllowlistPushTriggers({
    push,
    pushToFreshDaemon,
    onWindowFocus: focus.subscribe,
    network,
    onRunnerReady: runtime.subscribe,
    intervalMs: 1000,
  });
  expect(fireAll()).toEqual([4, 1]);
  detach();
  expect(fireAll()).toEqual([4, 1]);
});
