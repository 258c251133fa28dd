import type { EmailLogRow, EmailLogStatus, EmailSuppression } from '@orvelle/utils/email-records.ts';
import { useInfiniteQuery } from '@tanstack/react-query';
import { useCallback, useMemo } from 'react';
import type { ApiClient } from '../api/api-routes.ts';
import { readAnswer } from '../api/read-answer.ts';
import { useApiClient } from '../api/use-api-client.ts';
import { useRead } from '../query/use-read.ts';
import { type AdminListQuery, filterKey, pageParams, present } from './queries/list-query.ts';
import { readPage } from './queries/read-page.ts';
import { type AdminListState, useAdminKey, useAdminList } from './queries/use-admin-list.ts';
import { useAdminWrite } from './use-admin-write.ts';

const PROVIDER_REFUSED = 502;

const fetchEmailDeliverability = (client: ApiClient, startDate: string) =>
  readAnswer(client.admin.emails.deliverability.$get({ query: { startDate } }));

const fetchEmailAnalytics = (client: ApiClient, startDate: string) =>
  readAnswer(client.admin['email-analytics'].$get({ query: { startDate } }));

/**
 * A read of the e-mail figures since `startDate`. That date names the read in the cache, so it must be the
 * same at every render.
 */
function useWindowRead<Answer>(
  resource: string,
  startDate: string,
  fetcher: (client: ApiClient, startDate: string) => Promise<Answer>,
) {
  const client = useApiClient();
  const { data, error, refresh } = useRead({
    key: useAdminKey(resource, startDate),
    read: () => fetcher(client, startDate),
  });
  return { data, isLoading: !data && !error, isFailed: !data && error !== null, refetch: refresh };
}

export function useAdminEmailDeliverability(startDate: string) {
  const { data, ...state } = useWindowRead('email-deliverability', startDate, fetchEmailDeliverability);
  return { totals: data, ...state };
}

export function useAdminEmailAnalytics(startDate: string) {
  const { data, ...state } = useWindowRead('email-analytics', startDate, fetchEmailAnalytics);
  return { analytics: data, ...state };
}

type LogFilters = { email?: string; status?: EmailLogStatus };

const fetchAdminEmailLog = (client: ApiClient, filters: LogFilters, cursor?: string) =>
  readAnswer(client.admin.emails.log.$get({ query: present({ ...filters, cursor }) }));

interface AdminEmailLogState extends Omit<AdminListState<EmailLogRow>, 'total'> {
  hasMore: boolean;
  /** Adds the next page to `rows`. */
  loadMore(): void;
}

export function useAdminEmailLog(filters: LogFilters): AdminEmailLogState {
  const client = useApiClient();
  const { data, isPending, isFetching, isError, hasNextPage, fetchNextPage, refetch } = useInfiniteQuery({
    queryKey: useAdminKey('email-log', filterKey(filters)),
    queryFn: ({ pageParam }) => fetchAdminEmailLog(client, filters, pageParam),
    initialPageParam: '',
    getNextPageParam: ({ nextCursor }) => nextCursor || null,
  });
  return {
    rows: useMemo(() => data?.pages.flatMap(({ items }) => items) ?? [], [data]),
    isLoading: isPending,
    isFetching,
    isFailed: isError && !data,
    refetch: () => void refetch(),
    hasMore: hasNextPage,
    loadMore: useCallback(() => void fetchNextPage({ cancelRefetch: false }), [fetchNextPage]),
  };
}

const suppressionParams = (query: AdminListQuery) => present({ ...pageParams(query), search: query.search });

async function fetchAdminEmailSuppressions(client: ApiClient, query: AdminListQuery) {
  const response = await client.admin.emails.suppressions.$get({ query: suppressionParams(query) });
  return readPage('emails/suppressions', response, 'items', (row: EmailSuppression) => row);
}

export const useAdminEmailSuppressions = (query: AdminListQuery) =>
  useAdminList('emails/suppressions', suppressionParams(query), (client) =>
    fetchAdminEmailSuppressions(client, query),
  );

export function useUnblockEmailSuppression() {
  const { suppressions } = useApiClient().admin.emails;
  const write = useAdminWrite();
  return async (address: string) => {
    let isProviderAtFault = false;
    async function unblock() {
      const response = await suppressions[':address'].$delete({ param: { address } });
      isProviderAtFault = response.status === PROVIDER_REFUSED;
      return response;
    }
    async function isUnblocked() {
      const query = suppressionParams({ pageSize: 100, pageIndex: 0, search: address });
      const { items } = await readAnswer(suppressions.$get({ query }));
      return items.every(({ email }) => email !== address);
    }
    return { ...(await write(unblock, isUnblocked)), isProviderAtFault };
  };
}
