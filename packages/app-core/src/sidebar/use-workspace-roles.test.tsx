import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import type { ApiRoutes } from '../api/api-routes.ts';
import { createApiClient } from '../api/create-api-client.ts';
import { useWorkspaceRoles } from './use-workspace-roles.ts';

afterEach(cleanup);

it('reads the roles again at each return of the window, and keeps only the newest answer', async () => {
  let role = 'owner';
  const api = createApiClient<ApiRoutes>('https://service.test/api', async () =>
    Response.json({ org: {}, workspace: { memberships: [{ organizationId: 'home', role }] } }),
  );
  const cache = new QueryClient();
  const { result } = renderHook(() => useWorkspaceRoles(api, 'nora', ['home'], 'home'), {
    wrapper: ({ children }) => <QueryClientProvider client={cache}>{children}</QueryClientProvider>,
  });
  await waitFor(() => expect(result.current?.get('home')).toBe('owner'));

  role = 'member';
  act(() => void window.dispatchEvent(new Event('focus')));
  expect(result.current).toBeUndefined();
  await waitFor(() => expect(result.current?.get('home')).toBe('member'));
  await waitFor(() => expect(cache.getQueryCache().getAll()).toHaveLength(1));
});
