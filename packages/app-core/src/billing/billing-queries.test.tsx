import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import type { ApiRoutes } from '../api/api-routes.ts';
import { createApiClient } from '../api/create-api-client.ts';
import type { RunStatus } from '../chat/run-status.ts';
import type { ScreenWorkspace } from '../seams/seam-types.ts';
import { withSeams } from '../seams/test-seams.tsx';
import { useBillingHistoryQuery, useBillingStatusQuery } from './billing-queries.ts';
import { getBillingRefreshSnapshot, refreshBilling } from './billing-refresh.ts';
import { useBillingRefreshOnRunSettled } from './use-billing-refresh-on-run-settled.ts';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

function mount<Result>(hook: () => Result) {
  const requests: { url: string; answer(body: object, status?: number): void }[] = [];
  const client = createApiClient<ApiRoutes>(
    '',
    (url) =>
      new Promise((resolve) =>
        requests.push({
          url: String(url),
          answer: (body, status) => resolve(Response.json(body, { status })),
        }),
      ),
  );
  const Seams = withSeams({
    api: { client, baseUrl: '' },
    identity: { useUser: () => ({ id: 'u', email: '', name: '' }) },
    workspace: { useWorkspace: () => ({ key: 'k', organizationId: 'o' }) as ScreenWorkspace },
  });
  const queryClient = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const { result } = renderHook(hook, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>
        <Seams>{children}</Seams>
      </QueryClientProvider>
    ),
  });
  return { result, requests };
}

it('reads once for a burst of signals and any number of readers, and drops the answer from before', async () => {
  const { result, requests } = mount(() => [useBillingStatusQuery(), useBillingStatusQuery()][0]);
  await waitFor(() => expect(requests).toHaveLength(1));
  await act(async () => {
    refreshBilling();
    refreshBilling();
  });
  expect(requests).toHaveLength(2);
  requests[1]?.answer({ credits: '4.5' });
  requests[0]?.answer({ credits: 5 });
  await waitFor(() => expect(result.current).toMatchObject({ data: { credits: 4.5 }, isLoading: false }));
});

it.each([
  [401, {}],
  [500, {}],
  [200, { error: 'no' }],
])('a first answer of %i %j ends the loading without a figure', async (status, body) => {
  const { result, requests } = mount(useBillingStatusQuery);
  await waitFor(() => expect(requests).toHaveLength(1));
  expect(result.current.hasLoadedOnce).toBe(false);
  requests[0]?.answer(body, status);
  await waitFor(() => expect(result.current).toMatchObject({ data: null, hasLoadedOnce: true }));
});

it.each([
  ['all', '/billing/history?limit=25&offset=50'],
  ['credit_usage', '/billing/history?limit=25&offset=50&type=credit_usage'],
] as const)('asks for the third page of %s', async (type, url) => {
  const { requests } = mount(() => useBillingHistoryQuery({ pageSize: 25, pageIndex: 2, type }));
  await waitFor(() => expect(requests[0]?.url).toBe(url));
});

it('refreshes when a run that spends has ended, and once more after the last of several', () => {
  vi.useFakeTimers();
  const before = getBillingRefreshSnapshot();
  const { rerender } = renderHook(
    ([status, spends]: [RunStatus, boolean]) => useBillingRefreshOnRunSettled(status, spends),
    {
      initialProps: ['streaming', false],
    },
  );
  rerender(['idle', false]);
  for (const status of ['submitted', 'streaming', 'error', 'submitted', 'idle'] as const)
    rerender([status, true]);
  expect(getBillingRefreshSnapshot() - before).toBe(2);
  vi.runAllTimers();
  expect(getBillingRefreshSnapshot() - before).toBe(3);
});
