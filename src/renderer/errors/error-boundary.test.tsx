import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { desktopAnalytics } from '../lib/analytics/desktop-analytics.ts';
import { ErrorBoundary } from './error-boundary.tsx';
import { captureRendererError, REPORTING_FAILED } from './error-reporting.ts';

const fault = new Error('broken');
function fail(): never {
  throw fault;
}
const Broken = fail;
const crash = () =>
  render(
    <ErrorBoundary>
      <Broken />
    </ErrorBoundary>,
  );

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

it('replaces a crashed tree with a page that reloads, and counts the crash once', async () => {
  const track = vi.spyOn(desktopAnalytics, 'track').mockImplementation(() => {});
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {});
  crash();
  expect(console.error).toHaveBeenCalledWith('renderer crashed', fault, expect.any(String));
  expect(track.mock.calls).toEqual([['error_boundary', { surface: 'root' }]]);
  await userEvent.click(screen.getByRole('button', { name: 'Reload' }));
  expect(reload).toHaveBeenCalledOnce();
});

it('still shows that page when counting the crash fails too', () => {
  vi.spyOn(desktopAnalytics, 'track').mockImplementation(fail);
  crash();
  expect(screen.queryByRole('heading', { name: 'Something went wrong' })).not.toBeNull();
});

it.each([
  ['rejects', () => Promise.reject(fault)],
  ['throws', fail],
])('logs a reporter that %s, and leaves the caller alone', async (_, captureException) => {
  captureRendererError(new Error('first'), undefined, () => [{ captureException }]);
  await Promise.resolve();
  expect(vi.mocked(console.error).mock.calls).toEqual([[REPORTING_FAILED, fault]]);
});
