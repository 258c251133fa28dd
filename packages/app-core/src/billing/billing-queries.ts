import { useQuery } from '@tanstack/react-query';
import { useApiClient } from '../api/use-api-client.ts';
import { queryKeys } from '../query/query-keys.ts';
import { untilAnswered } from '../query/until-answered.ts';
import { useRead } from '../query/use-read.ts';
import { useIdentitySeam, useWorkspace } from '../seams/seams.tsx';
import {
  type BillingHistoryRequest,
  fetchAutoTopUpSettings,
  fetchBillingHistory,
  fetchBillingStatus,
  fetchOwnBilling,
} from './billing-reads.ts';
import { useBillingRefresh } from './share-billing-refresh.ts';

function useReader() {
  const user = useIdentitySeam().useUser();
  return { client: useApiClient(), userId: user?.id, isSignedIn: user !== null };
}

/** Of whoever pays for the active workspace. `isLoading` ends with the first answer or failure. */
export function useBillingStatusQuery() {
  const { client, userId, isSignedIn } = useReader();
  const workspace = useWorkspace();
  const hasPayer = isSignedIn && workspace.key !== null;
  useBillingRefresh();
  const { data, isPending, isFetched } = useQuery({
    queryKey: queryKeys.billing.status(queryKeys.scope(userId, workspace.organizationId)),
    queryFn: () => fetchBillingStatus(client),
    enabled: hasPayer,
    ...untilAnswered,
  });
  return { billingStatus: data ?? null, isLoading: !hasPayer || (isPending && !isFetched) };
}

/** The person's own balance, which does not move with the workspace. */
export function useOwnBillingQuery(enabled: boolean) {
  const { client, userId, isSignedIn } = useReader();
  useBillingRefresh();
  const { data } = useQuery({
    queryKey: queryKeys.billing.own(queryKeys.scope(userId)),
    queryFn: () => fetchOwnBilling(client),
    enabled: enabled && isSignedIn,
  });
  return (enabled && data) || null;
}

export function useAutoTopUpSettingsQuery(enabled: boolean) {
  const { client, userId, isSignedIn } = useReader();
  const { data } = useQuery({
    queryKey: queryKeys.billing.autoTopUp(queryKeys.scope(userId)),
    queryFn: () => fetchAutoTopUpSettings(client),
    enabled: enabled && isSignedIn,
  });
  return (enabled && data) || null;
}

/** Always the person's own ledger, never that of whoever funds the workspace. */
export function useBillingHistoryQuery(page: BillingHistoryRequest) {
  const { client, userId, isSignedIn } = useReader();
  useBillingRefresh();
  return useRead({
    key: queryKeys.billing.history(queryKeys.scope(userId), page),
    read: isSignedIn ? () => fetchBillingHistory(client, page) : null,
  });
}
