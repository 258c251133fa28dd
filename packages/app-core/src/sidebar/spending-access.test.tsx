import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import type { ApiRoutes } from '../api/api-routes.ts';
import { createApiClient } from '../api/create-api-client.ts';
import {
  type BanksOffer,
  noteBanksOverview,
  probeBanks,
  spendingOfferedBy,
  useSpendingNavAccess,
} from './spending-access.ts';

afterEach(cleanup);

const nothing: BanksOffer = { connections: [], countries: [], ownApp: { available: false, app: null } };

it.each<[Partial<BanksOffer>, boolean]>([
  [{ connections: [{ status: 'DISCONNECTED' }] }, false],
  [{ connections: [{ status: 'DISCONNECTED' }, { status: 'ACTIVE' }] }, true],
  [{ countries: [{ country: 'US', creditsPerAccountMonth: '0.3' }] }, true],
  [{ ownApp: { available: true, app: null } }, true],
  [{ ownApp: { available: false, app: { name: 'Mine', active: false } } }, true],
])('%j offers Spending: %s', (overview, isOffered) => {
  expect(spendingOfferedBy({ ...nothing, ...overview })).toBe(isOffered);
});

const cache = new QueryClient();

/** Mounts the hook over a service that answers with this status, and waits for its answer. */
async function mount(email: string, status: number) {
  const api = createApiClient<ApiRoutes>(
    'https://service.test/api',
    async () => new Response(null, { status }),
  );
  const probe = vi.fn(() => probeBanks(api));
  const { result } = renderHook(() => useSpendingNavAccess(email, probe), {
    wrapper: ({ children }) => <QueryClientProvider client={cache}>{children}</QueryClientProvider>,
  });
  const atFirst = result.current;
  await waitFor(() => expect(cache.isFetching()).toBe(0));
  return { atFirst, result, probe };
}

it('withdraws the entry at a 404 and remembers that, until a screen reads otherwise', async () => {
  const first = await mount('closed@example.org', 404);
  expect([first.atFirst, first.result.current]).toEqual([true, false]);

  const second = await mount(' Closed@Example.org', 404);
  expect(second.atFirst).toBe(false);
  expect(second.probe).not.toHaveBeenCalled();

  act(() => noteBanksOverview({ ...nothing, ownApp: { available: true, app: null } }));
  await waitFor(() => expect(second.result.current).toBe(true));
});

it('keeps the entry at any other failure, and asks again the next time', async () => {
  expect((await mount('unlucky@example.org', 500)).result.current).toBe(true);
  expect((await mount('unlucky@example.org', 404)).result.current).toBe(false);
});
