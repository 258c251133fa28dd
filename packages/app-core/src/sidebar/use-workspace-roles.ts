import { config } from '@orvelle/config/app-config.ts';
import { useQuery } from '@tanstack/react-query';
import type { ApiClient } from '../api/api-routes.ts';
import { useFocusGeneration } from '../hooks/use-focus-generation.ts';

/** From a workspace's id to the reader's role in it, as the service names it. */
export type WorkspaceRoles = ReadonlyMap<string, string>;

async function readRoles(api: ApiClient): Promise<WorkspaceRoles> {
  const response = await api.wealth.settings.$get();
  if (!response.ok) throw new Error(`GET /wealth/settings answered ${response.status}`);
  const { memberships = [] } = (await response.json()).workspace;
  return new Map(memberships.map(({ organizationId, role }) => [organizationId, role]));
}

/** One read for all workspaces, made again whenever the window returns: a role may be changed elsewhere. */
export function useWorkspaceRoles(
  api: ApiClient,
  readerId: string | null,
  organizationIds: readonly string[],
  activeOrganizationId: string | null = null,
): WorkspaceRoles | undefined {
  const generation = useFocusGeneration();
  return useQuery({
    queryKey: ['workspace-roles', readerId, organizationIds.toSorted(), activeOrganizationId, generation],
    queryFn: () => readRoles(api),
    enabled: config.tenancy.multiTenant && readerId !== null && organizationIds.length > 0,
    staleTime: Infinity,
    gcTime: 0, // or an answer would be kept for every return of the window
    retry: false,
  }).data;
}
