import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { WEALTH_QUERY_ROOT } from '@orvelle/app-core/wealth/stale-reads.ts';
import { useWealthApi } from '@orvelle/ui/components/wealth/api.ts';
import { WealthScreen } from '@orvelle/ui/components/wealth/loader/wealth-screen.tsx';
import { OwnersView } from '@orvelle/ui/components/wealth/owners/owners-view.tsx';

export function WealthOwnersRoute() {
  const api = useWealthApi();
  const { user } = useAuth();
  return (
    <WealthScreen
      queryKey={[WEALTH_QUERY_ROOT, 'members']}
      load={() => readAnswer(api.wealth.members.$get())}
    >
      {(members) => <OwnersView {...members} holderImage={user?.image} />}
    </WealthScreen>
  );
}
