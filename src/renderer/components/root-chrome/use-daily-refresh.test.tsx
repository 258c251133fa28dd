import { subscribeDataRefresh } from '@orvelle/app-core/data-refresh/data-refresh.ts';
import { renderHook } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { useDailyRefresh } from './use-daily-refresh.ts';

it('has the books read again once on each new day, also after a night asleep', () => {
  vi.useFakeTimers({ now: new Date('2026-03-05T12:10:00Z') });
  const onRefresh = vi.fn();
  onTestFinished(subscribeDataRefresh('wealth', onRefresh));
  onTestFinished(() => void vi.useRealTimers());
  renderHook(useDailyRefresh);

  vi.advanceTimersByTime(60_000);
  expect(onRefresh).not.toHaveBeenCalled();
  for (const [morning, count] of [
    ['2026-03-06T12:10:00Z', 1],
    ['2026-03-09T12:10:00Z', 2],
  ] as const) {
    vi.setSystemTime(new Date(morning)); // no timer runs meanwhile
    vi.advanceTimersByTime(60_000);
    expect(onRefresh).toHaveBeenCalledTimes(count);
  }
});
