import { act, renderHook } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { useNow } from './use-now.ts';

it('ticks at its interval, restarts on a new one without a jump, and stops with its caller', () => {
  vi.useFakeTimers({ now: 0 });
  onTestFinished(() => void vi.useRealTimers());
  const { result, rerender, unmount } = renderHook(useNow, { initialProps: 30_000 });

  act(() => vi.advanceTimersByTime(45_000));
  rerender(1_000);
  expect(result.current).toBe(30_000);

  act(() => vi.advanceTimersByTime(1_000));
  expect(result.current).toBe(46_000);

  unmount();
  expect(vi.getTimerCount()).toBe(0);
});
