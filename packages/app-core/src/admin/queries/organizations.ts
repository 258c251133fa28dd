import type { ApiClient } from '../../api/api-routes.ts';
import type { AdminOrganizationRow } from '../admin-rows.ts';
import { type AdminListQuery, pageParams, present, searchParams } from './list-query.ts';
import { readPage } from './read-page.ts';
import { isoString } from './row-readers.ts';
import { useAdminList } from './use-admin-list.ts';

export const toOrganizationRow = (served: AdminOrganizationRow): AdminOrganizationRow => ({
  ...served,
  logo: served.logo ?? null,
  createdAt: isoString(served.createdAt),
});

async function fetchAdminOrganizations(client: ApiClient, query: AdminListQuery) {
  const response = await client.admin.organizations.$get({
    query: present({ ...pageParams(query), ...searchParams(query) }),
  });
  return readPage('organizations', response, 'organizations', toOrganizationRow);
}

export function useAdminOrganizations(query: AdminListQuery) {
  const params = { ...pageParams(query), search: query.search, searchField: query.searchField };
  return useAdminList('organizations', params, (client) => fetchAdminOrganizations(client, query));
}
