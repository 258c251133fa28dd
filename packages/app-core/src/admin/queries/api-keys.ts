import type { ApiClient } from '../../api/api-routes.ts';
import type { AdminApiKeyRow } from '../admin-rows.ts';
import { type AdminListQuery, pageParams } from './list-query.ts';
import { readPage } from './read-page.ts';
import { isoString, isoStringOrNull } from './row-readers.ts';
import { useAdminList } from './use-admin-list.ts';

const toRow = (served: AdminApiKeyRow): AdminApiKeyRow => ({
  ...served,
  createdAt: isoString(served.createdAt),
  lastRequest: isoStringOrNull(served.lastRequest),
});

async function fetchAdminApiKeys(client: ApiClient, query: AdminListQuery) {
  const { sortBy, sortOrder } = query;
  const response = await client.admin['api-keys'].$get({
    query: { ...pageParams(query), ...(sortBy && sortOrder && { sortBy, sortOrder }) },
  });
  return readPage('api-keys', response, 'keys', toRow);
}

export function useAdminApiKeys(query: AdminListQuery) {
  const params = { ...pageParams(query), sortBy: query.sortBy, sortOrder: query.sortOrder };
  return useAdminList('api-keys', params, (client) => fetchAdminApiKeys(client, query));
}
