import { config } from '@orvelle/config/app-config.ts';
import type { WealthSettings } from '@orvelle/wealth/wire/settings.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import type { ApiClient } from '../api/api-routes.ts';
import { useSettingsPart, WEALTH_SETTINGS_KEY } from '../wealth/settings-read.ts';
import { workspaceKey } from '../workspace/workspace-key.ts';

/** From a workspace's id to the reader's role in it, as the service names it. */
export type WorkspaceRoles = ReadonlyMap<string, string>;

const rolesOf = ({ workspace: { memberships } }: WealthSettings): WorkspaceRoles =>
  new Map(memberships?.map(({ organizationId, role }) => [organizationId, role]));

/** The reader's role in each workspace. The settings of the active workspace name them all. */
export function useWorkspaceRoles(
  api: ApiClient,
  readerId: string | null,
  organizationIds: readonly string[],
  activeOrganizationId: string | null = null,
): WorkspaceRoles | undefined {
  const queryClient = useQueryClient();
  const listed = organizationIds.toSorted().join();
  const lastListed = useRef(listed);
  useEffect(() => {
    if (listed !== lastListed.current) void queryClient.invalidateQueries({ queryKey: WEALTH_SETTINGS_KEY });
    lastListed.current = listed;
  }, [queryClient, listed]);

  const isAsked = config.tenancy.multiTenant && readerId !== null && listed !== '';
  const key = workspaceKey({ organizationId: activeOrganizationId, projectId: null });
  return useSettingsPart(api, isAsked ? key : null, rolesOf);
}
