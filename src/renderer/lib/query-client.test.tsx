import { RefusalError } from '@orvelle/app-core/api/read-answer.ts';
import { QueryObserver } from '@tanstack/react-query';
import { expect, it, onTestFinished, vi } from 'vitest';
import { queryClient } from './query-client.ts';

it.each([
  ['an outage', new TypeError('offline'), 'read'],
  ['a fault of one route', new RefusalError(500), 'read'],
  ['a refusal', new RefusalError(403), undefined],
])('after %s, a read on screen is made again by itself unless it was refused', async (name, error, data) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let isBack = false;
  const queryFn = () => (isBack ? Promise.resolve('read') : Promise.reject(error));
  const observer = new QueryObserver(queryClient, { queryKey: [name], queryFn });
  onTestFinished(observer.subscribe(() => {}));
  await vi.advanceTimersByTimeAsync(5_000);
  expect(observer.getCurrentResult().status).toBe('error');
  isBack = true;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(observer.getCurrentResult().data).toBe(data);
});
