import type { ApiClient } from '../../api/api-routes.ts';
import type { AuditLogEntry, EntityDisplay } from '../admin-rows.ts';
import { type AdminListQuery, entityTypeParam, pageParams, present, unlessAll } from './list-query.ts';
import { readPage } from './read-page.ts';
import { entityDisplayOf, isoString, metadataRecord } from './row-readers.ts';
import { useAdminList } from './use-admin-list.ts';

export const toAuditRow = (served: Omit<AuditLogEntry, keyof EntityDisplay>): AuditLogEntry => ({
  ...served,
  ...entityDisplayOf(served),
  timestamp: isoString(served.timestamp),
  actorEmail: served.actorEmail ?? null,
  impersonator: served.impersonator ?? null,
  metadata: metadataRecord(served.metadata),
  ipAddress: served.ipAddress ?? null,
});

async function fetchAdminAuditLogs(client: ApiClient, query: AdminListQuery) {
  const response = await client.admin['audit-logs'].$get({
    query: present({
      ...pageParams(query),
      action: unlessAll(query.action),
      entityType: entityTypeParam(query.entityType),
      sortBy: query.sortBy,
      sortOrder: query.sortOrder,
    }),
  });
  return readPage('audit-logs', response, 'logs', toAuditRow);
}

export function useAdminAuditLogs(query: AdminListQuery) {
  const { action, entityType, sortBy, sortOrder } = query;
  const params = { ...pageParams(query), action, entityType, sortBy, sortOrder };
  return useAdminList('audit-logs', params, (client) => fetchAdminAuditLogs(client, query));
}
