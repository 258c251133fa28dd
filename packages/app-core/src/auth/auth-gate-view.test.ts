import { expect, it } from 'vitest';
import { type AuthGateFacts, type AuthGateView, resolveAuthGateView } from './auth-gate-view.ts';

const member: AuthGateFacts = {
  authPending: false,
  authenticated: true,
  onboardingCompleted: true,
  multiTenant: true,
  orgsResolved: true,
  orgCount: 1,
};

it.each<[Partial<AuthGateFacts>, AuthGateView]>([
  [{}, 'app'],
  [{ authPending: true, authenticated: false }, 'loading'],
  [{ authenticated: false, orgsResolved: false }, 'login'],
  [{ orgsResolved: false, orgCount: 0 }, 'loading'],
  [{ orgCount: 0 }, 'onboarding'],
  [{ onboardingCompleted: false }, 'onboarding'],
  [{ multiTenant: false, orgsResolved: false, orgCount: 0 }, 'app'],
])('with %o shows %s', (facts, view) => {
  expect(resolveAuthGateView({ ...member, ...facts })).toBe(view);
});
