import { routes } from '@orvelle/config/routes.ts';
import type { OAuthLoopbackCopy } from '../../bridge/payloads/desktop.ts';
import { createOAuthLoopback } from '../auth/oauth-loopback.ts';
import { confirmDeepLink, routeDeepLink, takePendingDeepLinks } from '../deep-links/deep-link-router.ts';
import { requireBoundedString, requireRecord } from '../ipc-guards.ts';
import { type CallHandlers, handler, type MessageListeners, noInput } from './handle.ts';

const OAUTH_LOOPBACK_COPY_MAX_BYTES = 1024;

/** Waits for the browser to hand back a sign-in, and leads to the screen that reads its outcome. */
export const oauthLoopback = createOAuthLoopback({
  deliver: routeDeepLink,
  screenPath: routes.settingsIntegrations,
});

export const deepLinkCalls = {
  'deep-link:take-pending': handler(noInput, takePendingDeepLinks),
  'oauth:open-loopback': handler(
    ([copy], label) => validateLoopbackCopy(copy, `${label}.copy`),
    oauthLoopback.open,
  ),
} satisfies Partial<CallHandlers>;

export const deepLinkMessages = {
  'deep-link:heard': confirmDeepLink,
} satisfies Partial<MessageListeners>;

function validateLoopbackCopy(value: unknown, label: string): OAuthLoopbackCopy {
  const copy = requireRecord(value, label);
  const text = (field: keyof OAuthLoopbackCopy) =>
    requireBoundedString(copy[field], `${label}.${field}`, OAUTH_LOOPBACK_COPY_MAX_BYTES);
  const failure = copy.failure === undefined ? undefined : text('failure');
  return { title: text('title'), description: text('description'), failure };
}
