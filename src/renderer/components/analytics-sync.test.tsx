import { AuthContext, type AuthState } from '@orvelle/app-core/auth/auth-context.ts';
import { act, cleanup, render } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { createDesktopAnalytics } from '../lib/analytics/create-desktop-analytics.ts';
import { router } from '../router.ts';
import { AnalyticsSync } from './analytics-sync.tsx';

afterEach(() => {
  cleanup();
  router.history.replace('/');
});

it('counts kinds of screens, never an id, and nothing before it knows who is there', async () => {
  const sent: unknown[] = [];
  const analytics = createDesktopAnalytics({
    enabled: true,
    send: (message) =>
      sent.push(message.kind === 'capture' ? message.properties?.$pathname : message.distinctId),
  });
  const tree = (user: object | null, isPending = false) => (
    <AuthContext value={{ user, isPending } as AuthState}>
      <AnalyticsSync analytics={analytics} />
    </AuthContext>
  );
  const visit = (path: string) =>
    act(async () => {
      router.history.push(path);
      await router.load();
    });

  const { rerender } = render(tree(null, true));
  await visit('/holdings');
  rerender(tree({ id: 'nora' }));
  await visit('/holdings/h1?record=1');
  await visit('/holdings/h2');
  rerender(tree({ id: 'maja', analyticsOptOut: true }));
  rerender(tree({ id: 'emil' }));
  expect(sent).toEqual(['nora', '/holdings', '/holdings/$id', 'emil', '/holdings/$id']);
});
