import type { FeedbackKind, FeedbackStatus } from '@orvelle/config/feedback.ts';
import type { ApiClient } from '../api/api-routes.ts';
import { readAnswer } from '../api/read-answer.ts';
import { useApiClient } from '../api/use-api-client.ts';
import type { FeedbackItem } from './admin-rows.ts';
import { findRow } from './queries/find-row.ts';
import { type AdminListQuery, pageParams, present } from './queries/list-query.ts';
import { readPage } from './queries/read-page.ts';
import { useAdminList } from './queries/use-admin-list.ts';
import { useAdminWrite } from './use-admin-write.ts';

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

export function useUpdateFeedbackStatus() {
  const { feedback } = useApiClient().admin;
  const write = useAdminWrite();
  const readPageOf = (query: Record<string, string>) =>
    readAnswer(feedback.$get({ query })).then(({ items }) => items);
  return (id: string, status: FeedbackStatus) =>
    write(
      () => feedback[':id'].$patch({ param: { id }, json: { status } }),
      async () => (await findRow(id, readPageOf))?.status === status,
    );
}
