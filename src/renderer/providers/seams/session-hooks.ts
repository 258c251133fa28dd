import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { isUserRole, type OrgRole, resolveOrgRole } from '@orvelle/app-core/auth/roles.ts';
import type { ScreenSession } from '@orvelle/app-core/seams/auth-seam.ts';
import type { IdentityUser } from '@orvelle/app-core/seams/seam-types.ts';
import { useCallback, useMemo } from 'react';
import { authClient } from '../../lib/auth-client.ts';
import { untilSignOut } from '../../lib/backend/bearer.ts';
import { clientConfig } from '../../lib/config.ts';

const toUserRole = (value: unknown) => (isUserRole(value) ? value : undefined);

export function useSessionUser(): IdentityUser | null {
  const { user } = useAuth();
  return useMemo(
    () => user && { id: user.id, email: user.email, name: user.name, role: toUserRole(user.role) },
    [user],
  );
}

export const useRole = () => toUserRole(useAuth().user?.role) ?? null;

export function useOrgRole(): OrgRole | null {
  const members = authClient.useActiveOrganization().data?.members;
  const { user } = useAuth();
  return clientConfig.multiTenant ? resolveOrgRole(members, user?.id) : null;
}

export function useAuthSession(): ScreenSession {
  const { user, isPending, refresh } = useAuth();
  const { data } = authClient.useSession();
  // The library keeps its session when another request was the first to hear that it had ended.
  const session = user && data?.session;
  return {
    user: useMemo(() => user && { ...user, role: toUserRole(user.role) }, [user]),
    sessionToken: session?.token,
    impersonatedBy: session?.impersonatedBy,
    // A screen waits for this before it says how a write has ended. If the person has left, it goes on at once, so
    // that its words are cleared with their other toasts.
    refresh: useCallback(async () => void (await untilSignOut(refresh()).catch(() => {})), [refresh]),
    isPending,
  };
}
