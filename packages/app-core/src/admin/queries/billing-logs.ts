import type { ApiClient } from '../../api/api-routes.ts';
import type { AdminLedgerRow } from '../admin-rows.ts';
import { type AdminListQuery, entityTypeParam, pageParams, present, unlessAll } from './list-query.ts';
import { readPage } from './read-page.ts';
import { entityDisplayOf, isoString, metadataRecord } from './row-readers.ts';
import { useAdminList } from './use-admin-list.ts';

const toRow = (served: AdminLedgerRow): AdminLedgerRow => ({
  ...served,
  ...entityDisplayOf(served),
  createdAt: isoString(served.createdAt),
  stripeInvoiceId: served.stripeInvoiceId ?? null,
  polarOrderId: served.polarOrderId ?? null,
  metadata: metadataRecord(served.metadata),
});

async function fetchAdminBillingLogs(client: ApiClient, query: AdminListQuery) {
  const response = await client.admin['billing-logs'].$get({
    query: present({
      ...pageParams(query),
      type: unlessAll(query.type),
      entityType: entityTypeParam(query.entityType),
      entityId: query.entityId,
      sortBy: query.sortBy,
      sortOrder: query.sortOrder,
    }),
  });
  return readPage('billing-logs', response, 'logs', toRow);
}

export function useAdminBillingLogs(query: AdminListQuery) {
  const { type, entityType, entityId, sortBy, sortOrder } = query;
  const params = { ...pageParams(query), type, entityType, entityId, sortBy, sortOrder };
  return useAdminList('billing-logs', params, (client) => fetchAdminBillingLogs(client, query));
}
