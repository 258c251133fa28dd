import { refreshBilling } from '@orvelle/app-core/billing/billing-refresh.ts';
import { useEffect } from 'react';

/** The pill and a page about money read apart. Both read as the page opens, so they never stand at two balances. */
export const useFreshBalance = () => useEffect(refreshBilling, []);
