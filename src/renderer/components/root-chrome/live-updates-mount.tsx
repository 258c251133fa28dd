import { useLiveUpdates } from '@orvelle/app-core/lib/live-updates/use-live-updates.ts';
import { useIdentitySeam } from '@orvelle/app-core/seams/seams.tsx';
import { config } from '@orvelle/config/app-config.ts';

export function LiveUpdatesMount() {
  return config.liveUpdates?.enabled === false ? null : <LiveUpdatesClient />;
}

/** The hook reads the workspace, and that read must not go out before there is a bearer to send with it. */
function LiveUpdatesClient() {
  return useIdentitySeam().useUser() ? <SignedInLiveUpdates /> : null;
}

function SignedInLiveUpdates() {
  useLiveUpdates();
  return null;
}
