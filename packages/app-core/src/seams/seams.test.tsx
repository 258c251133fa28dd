import { cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import type { AuthSeam } from './auth-seam.ts';
import {
  NO_ACTIVE_PROJECT,
  NO_ANALYTICS,
  NO_CHAT,
  NO_CONSENT_REQUIRED,
  NO_CONSENT_SLICE,
} from './seam-defaults.ts';
import type { AppCoreSeams } from './seam-types.ts';
import * as seams from './seams.tsx';
import { withSeams } from './test-seams.tsx';

const { AppCoreProvider: _provider, ...hookByName } = seams;
type Hook = keyof typeof hookByName;

const hooks = Object.keys(hookByName) as Hook[];
const read = (hook: Hook, slices?: Partial<AppCoreSeams>) =>
  renderHook<unknown, void>(hookByName[hook], { wrapper: slices && withSeams(slices) }).result.current;

afterEach(cleanup);

it.each(hooks.filter((hook) => hook !== 'useAnalyticsSeam'))('%s throws without a provider', (hook) => {
  expect(() => read(hook)).toThrow(
    `${hook} must be used within an AppCoreProvider - mount the app's binding provider above this tree`,
  );
});

it('drops analytics without a provider', () => {
  expect(read('useAnalyticsSeam')).toBe(NO_ANALYTICS);
});

it.each<[Hook, string, Partial<AppCoreSeams>?]>([
  ['useLinkSeam', 'link'],
  ['useModalsSeam', 'modals'],
  ['useModals', 'modals'],
  ['useExternalSeam', 'external'],
  ['useFilesSeam', 'files'],
  ['useHostSeam', 'host'],
  ['useWorkspaceSeam', 'workspace'],
  ['useWorkspace', 'workspace'],
  ['useNotificationsSeam', 'notifications'],
  ['useAuthSeam', 'auth'],
  ['useAuthSecurity', 'auth'],
  ['useAuthAdmin', 'auth'],
  ['useAuthSecurity', 'auth.security', { auth: {} as AuthSeam }],
  ['useAuthAdmin', 'auth.admin', { auth: {} as AuthSeam }],
])('%s names the missing slice %s', (hook, slice, slices = {}) => {
  expect(() => read(hook, slices)).toThrow(`${hook} requires a ${slice} slice - add one to the seams`);
});

it.each<[Hook, unknown]>([
  ['useNavigationSeam', undefined],
  ['useIdentitySeam', undefined],
  ['useApiSeam', undefined],
  ['useAnalyticsSeam', NO_ANALYTICS],
  ['useConsentSeam', NO_CONSENT_SLICE],
  ['useActiveProjectSeam', NO_ACTIVE_PROJECT],
  ['useChatSeam', NO_CHAT],
])('%s does without its slice', (hook, answer) => {
  expect(read(hook, {})).toBe(answer);
});

it('asks for consent only where the host does', () => {
  const asking = { ...NO_CONSENT_REQUIRED, needsBanner: true, granted: false };
  const consentUnder = (analytics: AppCoreSeams['analytics']) =>
    renderHook(() => seams.useConsentSeam().useConsent(), { wrapper: withSeams({ analytics }) }).result
      .current;
  expect(consentUnder(NO_ANALYTICS)).toMatchObject({ needsBanner: false, granted: true });
  expect(consentUnder({ ...NO_ANALYTICS, useConsent: () => asking })).toBe(asking);
});
