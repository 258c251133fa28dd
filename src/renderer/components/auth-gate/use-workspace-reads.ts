import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { activeOrganizationOf } from '@orvelle/app-core/workspace/active-organization.ts';
import { noteActiveWorkspaceRead } from '@orvelle/app-core/workspace/workspace-guard.ts';
import { useEffect } from 'react';
import {
  authClient,
  rereadActiveOrganization,
  rereadOrganizations,
  rereadWorkspaces,
} from '../../lib/auth-client.ts';
import { clientConfig } from '../../lib/config.ts';

const ORG_LIST_RETRY_MS = 3000;

interface WorkspaceReads {
  orgCount: number;
  /** True until the service has said which workspace the session is in. */
  isActivePending: boolean;
  isRetrying: boolean;
  /** Reads again at once, since the service may have accepted a read and never answer it. */
  reread(): void;
}

function useOrganizationReads(): WorkspaceReads {
  const memberships = authClient.useListOrganizations();
  const active = authClient.useActiveOrganization();
  const { id, isPending } = activeOrganizationOf(active);
  const isGone = id === null && !isPending;
  const activeError = isGone ? null : active.error;
  useRetry(memberships.error, rereadOrganizations);
  useRetry(activeError, rereadActiveOrganization);

  useEffect(() => {
    if (!active.isRefetching && !active.error) noteActiveWorkspaceRead(id);
  }, [active, id]);

  // The session's workspace was created or lost elsewhere, which the list doesn't know yet.
  const isListStale = isGone || (id !== null && memberships.data?.every((listed) => listed.id !== id));
  useEffect(() => {
    if (isListStale) rereadOrganizations();
  }, [isListStale]);

  return {
    orgCount: memberships.data?.length ?? 0,
    isActivePending: isPending,
    isRetrying: Boolean(memberships.error || activeError),
    reread: rereadWorkspaces,
  };
}

function useRetry(error: { status?: number } | null, reread: () => void) {
  const { refresh } = useAuth();
  useEffect(() => {
    if (!error) return;
    // If the session has ended, trying again does not help. Reading it then leads to the sign-in screen.
    if (error.status === 401) void refresh();
    const timer = setTimeout(reread, ORG_LIST_RETRY_MS);
    return () => clearTimeout(timer);
  }, [error, reread, refresh]);
}

/** Reads the workspaces and which of them is active, each again for as long as it fails. */
export const useWorkspaceReads = clientConfig.multiTenant
  ? useOrganizationReads
  : (): WorkspaceReads => ({ orgCount: 0, isActivePending: false, isRetrying: false, reread() {} });
