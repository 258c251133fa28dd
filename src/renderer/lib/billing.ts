import { routes } from '@orvelle/config/routes.ts';
import { router } from '../router.ts';
import { clientConfig } from './config.ts';
import { openInBrowser } from './open-in-browser.ts';

/** Where every offer to add funds leads. */
export function openBilling() {
  if (clientConfig.paymentsEnabled) void router.navigate({ to: routes.settingsBilling });
  else openInBrowser(clientConfig.billingUrl);
}
