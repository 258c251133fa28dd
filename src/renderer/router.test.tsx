import type { UserRole } from '@orvelle/app-core/auth/roles.ts';
import type { HostSeam } from '@orvelle/app-core/seams/seam-types.ts';
import { withSeams } from '@orvelle/app-core/seams/test-seams.tsx';
import { lazyRouteComponent, useSearch } from '@tanstack/react-router';
import { act, cleanup, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useEffect } from 'react';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { createStore, useStore } from 'zustand';
import { desktopAnalytics } from './lib/analytics/desktop-analytics.ts';
import type { Build } from './route-table.ts';
import { registeredRoutePaths } from './router.ts';
import { renderRoutes } from './test-routes.tsx';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const NOT_FOUND = 'There is no such page';
const tabs = { agentsEnabled: true, aiEnabled: true, mcpEnabled: true };
const asRole = (useRole: () => UserRole | null) => withSeams({ host: { useRole } as HostSeam });

it.each<[string, Partial<Build>, string]>([
  ['/', {}, '/dashboard'],
  ['/ai', {}, '/chat'],
  ['/agents', {}, '/chat'],
  ['/project', { projects: true }, '/settings/project'],
  ['/settings/plan', { payments: false }, '/settings/wealth'],
  ['/account?tab=billing', { payments: false }, '/settings/profile'],
  ['/settings/mcp', { settingsTabsInput: tabs }, '/settings/mcp'],
  ['/settings/tasks', { settingsTabsInput: tabs }, '/settings'],
  ['/settings/developers', { settingsTabsInput: tabs }, '/settings'],
])('%s in a build with %j ends on %s, and leaves nothing to go back to', async (href, build, end) => {
  const { router } = await renderRoutes(href, { build });
  expect(router.state.location.pathname).toBe(end);
  expect(router.history.length).toBe(1);
  expect(screen.queryByText(NOT_FOUND)).toBeNull();
});

it.each<[string, Partial<Build>]>([
  ['/settings/billing', { payments: false }],
  ['/settings/billing/history', { payments: false }],
  ['/terminal', { terminal: false }],
  ['/spending', { banks: false }],
  ['/organization', { multiTenant: false }],
  ['/notifications/n1', { notifications: false }],
  ['/admin/feedback', { feedback: false }],
  ['/account/nowhere', {}],
  ['/holdings/h1/more', {}],
])('%s is not found in a build with %j', async (href, build) => {
  const { router } = await renderRoutes(href, { build });
  expect(screen.getByRole('heading').textContent).toBe(NOT_FOUND);
  expect(router.state.location.pathname).toBe(href);
});

it('lists the paths with parameters and those that only lead on, but none that the build lacks', () => {
  expect(registeredRoutePaths).toEqual(expect.arrayContaining(['/', '/account', '/holdings/$id']));
  expect(registeredRoutePaths.filter((path) => !path.startsWith('/') || path === '/owners')).toEqual([]);
});

describe('the query', () => {
  const mounts = vi.fn();
  function Query() {
    useEffect(() => void mounts(), []);
    return <output>{JSON.stringify(useSearch({ strict: false }))}</output>;
  }
  const options = {
    build: { settingsTabsInput: tabs },
    screens: { '/settings/integrations': Query, '/admin/billing-logs': Query, '/holdings': Query },
    wrapper: asRole(() => 'admin'),
  };

  it.each([
    ['/holdings?new=1&filter=007', { new: '1', filter: '007' }],
    ['/settings/integrations?complete=12&oauth=&other=x&constructor=y', { complete: '12' }],
    ['/admin/billing-logs?entityId=%20%20', {}],
    ['/admin/billing-logs?entityId=%20u1', { entityId: ' u1' }],
  ])('of %s reaches its screen as %j', async (href, query) => {
    await renderRoutes(href, options);
    expect(JSON.parse(screen.getByRole('status').textContent)).toEqual(query);
  });

  it('mounts the integrations afresh for another landing only', async () => {
    mounts.mockClear();
    const { go } = await renderRoutes('/settings/integrations?complete=a', options);
    await go('/settings/integrations?complete=a&connect=mail');
    expect(mounts).toHaveBeenCalledTimes(1);
    await go('/settings/integrations?complete=b');
    expect(mounts).toHaveBeenCalledTimes(2);
  });
});

it('moves the location at once, and keeps the old screen until the code of the new one is there', async () => {
  const code = Promise.withResolvers<{ default: () => string }>();
  const { router } = await renderRoutes('/dashboard', {
    screens: { '/dashboard': () => 'Old', '/holdings': lazyRouteComponent(() => code.promise) },
  });
  await act(async () => void router.navigate({ to: '/holdings' }));
  expect(router.state.location.pathname).toBe('/holdings');
  expect(document.body.textContent).toBe('Old');

  code.resolve({ default: () => 'New' });
  await waitFor(() => expect(document.body.textContent).toBe('New'));
});

it('shows an admin page only while the viewer is known to be an admin', async () => {
  const role = createStore<UserRole | null>(() => null);
  const { router } = await renderRoutes('/admin/users', {
    screens: { '/admin/users': () => 'Everybody', '/dashboard': () => 'Home' },
    wrapper: asRole(() => useStore(role)),
  });
  expect([router.state.location.pathname, document.body.textContent]).toEqual(['/admin/users', '']);

  act(() => role.setState('admin', true));
  expect(document.body.textContent).toBe('Everybody');

  act(() => role.setState('user', true));
  expect(document.body.textContent).not.toContain('Everybody');
  await screen.findByText('Home');
  expect(router.history.length).toBe(1);
});

it('puts a retry in the place of a screen that throws, and counts the failure once', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const track = vi.spyOn(desktopAnalytics, 'track').mockImplementation(() => {});
  let isBroken = true;
  function Fragile() {
    if (isBroken) throw new Error('broken');
    return 'Mended';
  }
  await renderRoutes('/dashboard', { screens: { '/dashboard': Fragile } });
  expect(screen.getByRole('alert').textContent).toContain('Something went wrong.');
  expect(track.mock.calls).toEqual([['error_boundary', { surface: 'route' }]]);

  isBroken = false;
  await userEvent.click(screen.getByRole('button', { name: 'Try again' }));
  expect(document.body.textContent).toBe('Mended');
});
