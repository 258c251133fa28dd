import { readHolding } from '@orvelle/app-core/wealth/holdings/read-holdings.ts';
import { useWealthApi } from '@orvelle/ui/components/wealth/api.ts';
import { HoldingView } from '@orvelle/ui/components/wealth/holding/holding-view.tsx';
import { holdingQueryKey } from '@orvelle/ui/components/wealth/holding/use-holding.ts';
import { WealthScreen } from '@orvelle/ui/components/wealth/loader/wealth-screen.tsx';
import { useLocation, useParams } from '@tanstack/react-router';

export function HoldingRouteScreen() {
  const { id = '' }: { id?: string } = useParams({ strict: false });
  return <WealthHoldingRoute id={id} />;
}

function WealthHoldingRoute({ id }: { id: string }) {
  const api = useWealthApi();
  const fragment = useLocation({ select: ({ hash }) => hash });
  return (
    <WealthScreen queryKey={holdingQueryKey(id)} load={() => readHolding(api, id)}>
      {(detail) => <HoldingView initial={detail} fragment={fragment} />}
    </WealthScreen>
  );
}
