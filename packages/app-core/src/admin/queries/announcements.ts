import type { ApiClient } from '../../api/api-routes.ts';
import type { AnnouncementRecord } from '../admin-rows.ts';
import { type AdminListQuery, pageParams } from './list-query.ts';
import { readPage } from './read-page.ts';
import { isoString } from './row-readers.ts';
import { useAdminList } from './use-admin-list.ts';

const toRow = (served: AnnouncementRecord): AnnouncementRecord => ({
  ...served,
  createdAt: isoString(served.createdAt),
  createdBy: served.createdBy ?? null,
});

export async function fetchAdminAnnouncements(client: ApiClient, query: AdminListQuery) {
  const response = await client.admin.announcements.$get({ query: pageParams(query) });
  return readPage('announcements', response, 'items', toRow);
}

export const useAdminAnnouncements = (query: AdminListQuery) =>
  useAdminList('announcements', pageParams(query), (client) => fetchAdminAnnouncements(client, query));
