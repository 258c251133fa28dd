import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { useLatchedFlag } from '@orvelle/app-core/hooks/use-latched-flag.ts';
import { useEffect } from 'react';
import {
  ALLOWLIST_PUSH_INTERVAL_MS,
  allowlistPushArm,
  allowlistPushKey,
  installAllowlistPushTriggers,
  installSignedOutAllowlistTriggers,
} from '../../lib/allowlist/allowlist-triggers.ts';
import {
  pushEmptyWorkspaceAllowlist,
  pushWorkspaceAllowlistNow,
  pushWorkspaceAllowlistToFreshDaemon,
  setPresentArm,
} from '../../lib/allowlist/device-allowlist.ts';
import { authClient } from '../../lib/auth-client.ts';
import { clientConfig } from '../../lib/config.ts';
import { nativeApi } from '../../lib/native-api.ts';
import { isEntityOfUser } from '../../lib/projects/project-entity.ts';
import { useProjectState } from '../../lib/workspace/use-project-state.ts';

function useOrgSignalPushKey() {
  const { data, isPending, isRefetching } = authClient.useActiveOrganization();
  return allowlistPushKey({ activeOrgResolving: isPending || isRefetching, activeOrgId: data?.id ?? null });
}

const useStaticPushKey = () => 'signed-in';

const usePushKey = clientConfig.multiTenant ? useOrgSignalPushKey : useStaticPushKey;

function SignedInAllowlistPush({ userId }: { userId: string }) {
  const key = usePushKey();
  const { status, entityKey } = useProjectState();
  // Before the store has answered, a new account has no project, and an empty list would be pushed.
  const hasAnswered = useLatchedFlag(status !== 'loading' && isEntityOfUser(entityKey, userId));

  useEffect(() => {
    if (key === null || !hasAnswered) return;
    return installAllowlistPushTriggers({
      push: pushWorkspaceAllowlistNow,
      pushToFreshDaemon: pushWorkspaceAllowlistToFreshDaemon,
      visibility: document,
      network: window,
      onRunnerReady: nativeApi.events.onRunnerReady,
      intervalMs: ALLOWLIST_PUSH_INTERVAL_MS,
    });
  }, [key, hasAnswered]);
  return null;
}

/** Reads no workspace, since nobody is signed in: the read would be refused, which looks like having none. */
function SignedOutAllowlistPush() {
  useEffect(
    () =>
      installSignedOutAllowlistTriggers({
        retire: pushEmptyWorkspaceAllowlist,
        intervalMs: ALLOWLIST_PUSH_INTERVAL_MS,
      }),
    [],
  );
  return null;
}

/** Tells the runtime in which projects it may run automations unattended: in none while nobody is there. */
export function WorkspaceAllowlistPush() {
  const { user, isPending, sessionResolved } = useAuth();
  const arm = allowlistPushArm({ isPending, sessionResolved, signedIn: user !== null });
  useEffect(() => setPresentArm(arm), [arm]);

  if (arm === 'none') return null;
  return user ? <SignedInAllowlistPush key={user.id} userId={user.id} /> : <SignedOutAllowlistPush />;
}
