import { routes } from '@orvelle/config/routes.ts';
import { app } from 'electron';
import type { OAuthLoopbackCopy } from '../../bridge/payloads/desktop.ts';
import { createOAuthLoopback } from '../auth/oauth-loopback.ts';
import { confirmDeepLink, routeDeepLink, takePendingDeepLinks } from '../deep-links/deep-link-router.ts';
import { requireBoundedString, requireRecord } from '../ipc-guards.ts';
import { handle, noInput, receive } from './handle.ts';

const OAUTH_LOOPBACK_COPY_MAX_BYTES = 1024;

/** The two ways by which the outside leads to a screen: a link, and the browser's hand-back after a sign-in. */
export function registerDeepLinkHandlers() {
  const loopback = createOAuthLoopback({ deliver: routeDeepLink, screenPath: routes.settingsIntegrations });
  app.on('before-quit', loopback.close);
  handle('deep-link:take-pending', noInput, takePendingDeepLinks);
  receive('deep-link:heard', confirmDeepLink);
  handle(
    'oauth:open-loopback',
    ([copy], label) => validateLoopbackCopy(copy, `${label}.copy`),
    loopback.open,
  );
}

function validateLoopbackCopy(value: unknown, label: string): OAuthLoopbackCopy {
  const copy = requireRecord(value, label);
  const text = (field: keyof OAuthLoopbackCopy) =>
    requireBoundedString(copy[field], `${label}.${field}`, OAUTH_LOOPBACK_COPY_MAX_BYTES);
  const failure = copy.failure === undefined ? undefined : text('failure');
  return { title: text('title'), description: text('description'), failure };
}
