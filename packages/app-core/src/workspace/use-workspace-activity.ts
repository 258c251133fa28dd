import { toAuditRow } from '../admin/queries/audit-logs.ts';
import { pageParams, present, unlessAll } from '../admin/queries/list-query.ts';
import { readRefusal } from '../api/read-answer.ts';
import type { CallOptions } from '../api/route-tree.ts';
import { useApiClient } from '../api/use-api-client.ts';
import { queryKeys } from '../query/query-keys.ts';
import { useRead } from '../query/use-read.ts';
import { useIdentitySeam } from '../seams/seams.tsx';

export interface ActivityPage {
  pageSize: number;
  /** From 0. */
  pageIndex: number;
  /** Either filter may be "all". */
  action: string;
  entityType: string;
}

/** One page of the active workspace's audit log. */
export function useWorkspaceActivity(organizationId: string | null, page: ActivityPage) {
  const api = useApiClient();
  const scope = queryKeys.scope(useIdentitySeam().useUser()?.id, organizationId);

  async function read(options: CallOptions) {
    const query = present({
      ...pageParams({ pageSize: page.pageSize, pageIndex: page.pageIndex }),
      action: unlessAll(page.action),
      entityType: unlessAll(page.entityType),
    });
    const response = await api.audit.$get({ query }, options);
    if (!response.ok) throw await readRefusal(response, 'GET /audit');
    const { logs, total } = await response.json();
    return { rows: logs.map(toAuditRow), total };
  }

  return useRead({
    key: queryKeys.organization.activity(scope, page),
    read: organizationId === null ? null : read,
  });
}
