import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { keepDroppedFilesOut } from '@orvelle/ui/components/ai/drop-anywhere.tsx';
import { useEffect } from 'react';
import { useAppToolsBridge, useLocalAgentsPerson } from '../../hooks/use-app-tools-bridge.ts';
import { useDeepLink } from '../../hooks/use-deep-link.ts';
import { loadFirstScreen } from '../../routed-app.tsx';
import { Login } from '../../screens/login/login.tsx';
import { GateLoading } from './gate-loading.tsx';
import { OnboardingGate } from './onboarding-gate.tsx';
import { useHandover } from './use-handover.ts';
import { WorkspaceAllowlistPush } from './workspace-allowlist-push.tsx';

/** Mounted for the window's life, so it also holds what must hear the host whatever is shown. */
export function AuthGate() {
  useDeepLink();
  useHandover();
  useAppToolsBridge();
  useEffect(loadFirstScreen, []);
  useEffect(keepDroppedFilesOut, []);
  return (
    <>
      <WorkspaceAllowlistPush />
      <AuthGateBranch />
    </>
  );
}

/** Nothing up to here may read the workspaces: refused before the sign-in, that read would say "none". */
function AuthGateBranch() {
  const { user, isPending } = useAuth();
  useLocalAgentsPerson(user?.id);
  if (isPending) return <GateLoading />;
  // Keyed, because an impersonation changes the person without a sign-out in between.
  return user ? <OnboardingGate key={user.id} user={user} /> : <Login />;
}
