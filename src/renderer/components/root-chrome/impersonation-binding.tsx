import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { useAuthSeam, useNavigationSeam } from '@orvelle/app-core/seams/seams.tsx';
import { config } from '@orvelle/config/app-config.ts';
import { lazy, Suspense } from 'react';
import { forgetAccount } from '../../lib/session/forget-account.ts';

const SharedImpersonationBanner = lazy(async () => ({
  default: (await import('@orvelle/ui/components/app/impersonation-banner.tsx')).ImpersonationBanner,
}));

export function ImpersonationBanner() {
  const { impersonatedBy } = useAuthSeam().useSession();
  const { refresh } = useAuth();
  const navigation = useNavigationSeam();

  // The session is read first, or the admin page would still see the impersonated person and turn them away.
  async function returnToOperator() {
    forgetAccount();
    await refresh();
    navigation.push(config.routes.admin);
  }

  return (
    <Suspense>{impersonatedBy && <SharedImpersonationBanner onStoppedAction={returnToOperator} />}</Suspense>
  );
}
