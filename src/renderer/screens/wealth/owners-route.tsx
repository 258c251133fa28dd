import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { useDataRefresh } from '@orvelle/app-core/data-refresh/data-refresh.ts';
import { WEALTH_QUERY_ROOT } from '@orvelle/app-core/wealth/stale-reads.ts';
import { useWealthApi } from '@orvelle/ui/components/wealth/api.ts';
import { WealthScreen } from '@orvelle/ui/components/wealth/loader/wealth-screen.tsx';
import { OwnersView } from '@orvelle/ui/components/wealth/owners/owners-view.tsx';
import { useQueryClient } from '@tanstack/react-query';

const MEMBERS_KEY = [WEALTH_QUERY_ROOT, 'members'];

export function WealthOwnersRoute() {
  const api = useWealthApi();
  const queryClient = useQueryClient();
  const { user } = useAuth();
  const refresh = () => queryClient.invalidateQueries({ queryKey: MEMBERS_KEY });
  useDataRefresh('wealth', refresh);

  async function load() {
    const response = await api.wealth.members.$get();
    if (!response.ok) throw new Error(`The owners read was refused with status ${response.status}`);
    return response.json();
  }

  return (
    <WealthScreen queryKey={MEMBERS_KEY} load={load}>
      {(members) => <OwnersView {...members} holderImage={user?.image} onAdded={refresh} />}
    </WealthScreen>
  );
}
