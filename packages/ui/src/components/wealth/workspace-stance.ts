import type { ApiClient } from '@orvelle/app-core/api/api-routes.ts';
import { useFocusGeneration } from '@orvelle/app-core/hooks/use-focus-generation.ts';
import { config } from '@orvelle/config/app-config.ts';
import type { WorkspaceRole } from '@orvelle/wealth/wire/settings.ts';
import { useEffect } from 'react';
import { createStore, useStore } from 'zustand';
import { useWealthApi } from './api.ts';
import { useLastKnownScope } from './last-known.ts';

/** The reader's place in the active workspace. It decides wording and controls; the service decides rights. */
export interface WorkspaceStance {
  isPersonal: boolean;
  role: WorkspaceRole;
  membersUseAiCredits: boolean;
}

export const OWN_BOOKS: WorkspaceStance = { isPersonal: true, role: 'owner', membersUseAiCredits: true };

/** The newest read alone, shared by all callers. Its stance is null while it is on its way. */
const newestRead = createStore<{ scope: string | null; stance: WorkspaceStance | null }>(() => ({
  scope: null,
  stance: null,
}));

async function readStance(api: ApiClient, scope: string) {
  if (newestRead.getState().scope === scope) return;
  newestRead.setState({ scope, stance: null });
  const asked = newestRead.getState();
  const stance = await fetchStance(api).catch(() => null);
  // A failure is forgotten, so that the next caller tries again.
  if (newestRead.getState() === asked) newestRead.setState({ scope: stance && scope, stance });
}

async function fetchStance(api: ApiClient): Promise<WorkspaceStance | null> {
  const response = await api.wealth.settings.$get();
  if (!response.ok) return null;
  const { workspace, org } = await response.json();
  return {
    isPersonal: workspace.isPersonal,
    role: workspace.role,
    membersUseAiCredits: org.membersUseAiCredits !== false,
  };
}

/** Null until it has been read for this reader and workspace since the window last came into view. */
export function useWorkspaceStance(): WorkspaceStance | null {
  const { multiTenant } = config.tenancy;
  const api = useWealthApi();
  const workspaceScope = useLastKnownScope();
  const generation = useFocusGeneration();
  const scope = multiTenant && workspaceScope !== null ? `${workspaceScope}#${generation}` : null;

  useEffect(() => {
    if (scope !== null) void readStance(api, scope);
  }, [api, scope]);

  const stance = useStore(newestRead, (read) => (read.scope === scope ? read.stance : null));
  return multiTenant ? stance : OWN_BOOKS;
}
