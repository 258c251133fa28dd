import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';

const refreshes = createEmitter();
let count = 0;

/** Has every billing figure on screen read again. For whatever may just have moved the balance. */
export function refreshBilling() {
  count += 1;
  refreshes.publish();
}

export const subscribeBilling = refreshes.subscribe;

export const getBillingRefreshSnapshot = () => count;
