import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { keepDroppedFilesOut } from '@orvelle/ui/components/ai/drop-anywhere.tsx';
import { lazy, Suspense, useEffect } from 'react';
import { useAppToolsBridge, useLocalAgentsPerson } from '../../hooks/use-app-tools-bridge.ts';
import { useDeepLink } from '../../hooks/use-deep-link.ts';
import { allowlistPushEnabled } from '../../lib/config.ts';
import { loadFirstScreen } from '../../routed-app.tsx';
import { Login } from '../../screens/login/login.tsx';
import { GateLoading } from './gate-loading.tsx';
import { OnboardingGate } from './onboarding-gate.tsx';
import { useHandover } from './use-handover.ts';

// Loads later: it brings the client of the agent runtime, and nothing on the first screen needs that.
const WorkspaceAllowlistPush = lazy(async () => ({
  default: (await import('./workspace-allowlist-push.tsx')).WorkspaceAllowlistPush,
}));

/**
 * Shows the sign-in, the onboarding or the application. It is mounted for as long as the window lives, so
 * what must hear the host at any time, such as links, is mounted here too.
 */
export function AuthGate() {
  useDeepLink();
  useHandover();
  useAppToolsBridge();
  useEffect(loadFirstScreen, []);
  useEffect(keepDroppedFilesOut, []);
  return (
    <>
      <Suspense>{allowlistPushEnabled && <WorkspaceAllowlistPush />}</Suspense>
      <AuthGateBranch />
    </>
  );
}

/** Nothing may read the workspaces before the sign-in. That read is refused, which looks like having none. */
function AuthGateBranch() {
  const { user, isPending } = useAuth();
  useLocalAgentsPerson(user?.id);
  if (isPending) return <GateLoading />;
  // Keyed, because an impersonation changes the person without a sign-out in between.
  return user ? <OnboardingGate key={user.id} user={user} /> : <Login />;
}
