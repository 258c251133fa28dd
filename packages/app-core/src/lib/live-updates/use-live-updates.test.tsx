import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import type { ApiSeam, IdentityUser, ScreenWorkspace } from '../../seams/seam-types.ts';
import { withSeams } from '../../seams/test-seams.tsx';
import { useLiveUpdates } from './use-live-updates.ts';

it('listens only while someone is signed in to a settled workspace, and follows a switch', () => {
  let user: IdentityUser | null = { id: 'nora', email: 'nora@home.example', name: 'Nora' };
  let workspace = { organizationId: 'home', projectId: null, key: null } as ScreenWorkspace;
  const streams = new Map<string, AbortSignal | null | undefined>();
  const request = (path: string, init?: RequestInit) => {
    streams.set(path, init?.signal);
    return new Promise<Response>(() => {});
  };
  const Seams = withSeams({
    api: { fetch: request, stream: request } as ApiSeam,
    identity: { useUser: () => user },
    workspace: { useWorkspace: () => workspace },
  });
  const queryClient = new QueryClient();
  const { rerender, unmount } = renderHook(useLiveUpdates, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>
        <Seams>{children}</Seams>
      </QueryClientProvider>
    ),
  });
  const openAfterRender = () => {
    rerender();
    return [...streams].filter(([, signal]) => !signal?.aborted).map(([path]) => path);
  };

  expect(openAfterRender()).toEqual([]);
  workspace = { ...workspace, key: 'home:-' };
  expect(openAfterRender()).toEqual(['/live/stream?organizationId=home']);
  workspace = { ...workspace, organizationId: 'firm', key: 'firm:-' };
  expect(openAfterRender()).toEqual(['/live/stream?organizationId=firm']);
  user = null;
  expect(openAfterRender()).toEqual([]);
  unmount();
});
