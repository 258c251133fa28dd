import type { FeedbackKind, FeedbackStatus } from '@orvelle/config/feedback.ts';
import { useQueryClient } from '@tanstack/react-query';
import type { ApiClient } from '../api/api-routes.ts';
import { useApiClient } from '../api/use-api-client.ts';
import { readAgain } from '../query/read-again.ts';
import type { FeedbackItem } from './admin-rows.ts';
import { type AdminListQuery, pageParams, present } from './queries/list-query.ts';
import { readPage } from './queries/read-page.ts';
import { useAdminList, useAdminPrefix } from './queries/use-admin-list.ts';

interface FeedbackQuery extends Pick<AdminListQuery, 'pageSize' | 'pageIndex'> {
  status?: FeedbackStatus;
  kind?: FeedbackKind;
}

const paramsOf = ({ status, kind, ...page }: FeedbackQuery) => present({ ...pageParams(page), status, kind });

async function fetchAdminFeedback(client: ApiClient, query: FeedbackQuery) {
  const response = await client.admin.feedback.$get({ query: paramsOf(query) });
  return readPage('feedback', response, 'items', (item: FeedbackItem) => item);
}

export const useAdminFeedback = (query: FeedbackQuery) =>
  useAdminList('feedback', paramsOf(query), (client) => fetchAdminFeedback(client, query));

/** What it gives answers whether the change landed, and never throws. */
export function useUpdateFeedbackStatus() {
  const client = useApiClient();
  const queryClient = useQueryClient();
  const queryKey = useAdminPrefix('feedback');
  return async (id: string, status: FeedbackStatus) => {
    const response = await client.admin.feedback[':id']
      .$patch({ param: { id }, json: { status } })
      .catch(() => null);
    if (!response?.ok) return false;
    void readAgain(queryClient, { queryKey });
    return true;
  };
}
