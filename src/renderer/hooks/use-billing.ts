import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { type BillingStatus, fetchBillingStatus } from '@orvelle/app-core/billing/billing-reads.ts';
import { useBilling as useBillingOf } from '@orvelle/app-core/billing/use-billing.ts';
import { browserWindowFocus } from '@orvelle/app-core/lib/browser-window-focus.ts';
import { api } from '../lib/api.ts';
import { authClient } from '../lib/auth-client.ts';
import { getToken } from '../lib/backend/bearer.ts';
import { sessionReplacement } from '../lib/backend/session-fetch.ts';

const windowFocus = browserWindowFocus();

async function fetchStatus(): Promise<BillingStatus | null> {
  const bearer = getToken();
  const status = await fetchBillingStatus(api);
  if (status === null) await sessionReplacement();
  // A token that was replaced meanwhile is refused too. So the read is made again, and nobody is signed out.
  return status === null && getToken() !== null && getToken() !== bearer ? fetchStatus() : status;
}

export function useBilling() {
  const { user, isPending, signOut } = useAuth();
  const organization = authClient.useActiveOrganization().data;
  return useBillingOf({
    fetchStatus,
    onUnauthorized: () => void signOut('ended').catch(() => {}),
    userId: user?.id ?? null,
    organizationId: organization?.id ?? null,
    isSessionPending: isPending,
    windowFocus,
  });
}
