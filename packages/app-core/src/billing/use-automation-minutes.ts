import type { ApiClient } from '../api/api-routes.ts';
import { readAnswer } from '../api/read-answer.ts';
import { useApiClient } from '../api/use-api-client.ts';
import { useDataRefresh } from '../data-refresh/data-refresh.ts';
import { queryKeys } from '../query/query-keys.ts';
import { useRead } from '../query/use-read.ts';
import { useIdentitySeam, useWorkspace } from '../seams/seams.tsx';

async function fetchAutomationMinutes(api: ApiClient) {
  const { minutes } = await readAnswer(api.ai.automations.minutes.$get());
  return minutes;
}

/** This month's minutes of whoever pays for the workspace. Null while there is no figure to trust. */
export function useAutomationMinutes(enabled = true) {
  const client = useApiClient();
  const user = useIdentitySeam().useUser();
  const workspace = useWorkspace();
  const canRead = enabled && user !== null && workspace.key !== null;
  const { data, error, refresh } = useRead({
    key: queryKeys.automations.minutes(queryKeys.scope(user?.id, workspace.organizationId)),
    read: canRead ? () => fetchAutomationMinutes(client) : null,
  });
  useDataRefresh('automations', refresh);
  return error ? null : data;
}
