import { routes } from '@orvelle/config/routes.ts';
import { router } from '../router.ts';
import { bridge } from './bridge.ts';
import { clientConfig } from './config.ts';

/** Where every offer to add funds leads. */
export function openBilling() {
  if (clientConfig.paymentsEnabled) void router.navigate({ to: routes.settingsBilling });
  else void bridge.openExternal(clientConfig.billingUrl);
}
