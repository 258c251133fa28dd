import { product } from './product.ts';

/** Web paths that the phone app's universal links open. @public */
export const ACCEPT_INVITATION_PATH = '/accept-invitation';
/** @public */
export const DELETE_ACCOUNT_PATH = '/delete-account';

export const mobileConfig = {
  enabled: true,
  appName: product.name,
  slug: 'orvelle',
  bundleId: product.mobileAppId,
  scheme: product.protocol,
  universalLinks: { host: product.domain },
  stores: { ios: '', android: '' },
  push: { enabled: true },
  appLock: { enabled: true },
} as const;
