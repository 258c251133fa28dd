import { useWealthApi } from '@orvelle/ui/components/wealth/api.ts';
import {
  HOLDINGS_QUERY_KEY,
  readHoldingsPage,
} from '@orvelle/ui/components/wealth/holdings/holdings-reads.ts';
import { HoldingsView } from '@orvelle/ui/components/wealth/holdings/holdings-view.tsx';
import { WealthScreen } from '@orvelle/ui/components/wealth/loader/wealth-screen.tsx';
import { useLocation } from '@tanstack/react-router';

/** The first page is read before the view mounts, so that a small book is drawn whole at once. */
export function WealthHoldingsRoute() {
  const api = useWealthApi();
  const fragment = useLocation({ select: ({ hash }) => hash });
  return (
    <WealthScreen queryKey={HOLDINGS_QUERY_KEY} load={() => readHoldingsPage(api, 'ACTIVE')} isSeed>
      {(firstPage) => <HoldingsView initial={firstPage} fragment={fragment} />}
    </WealthScreen>
  );
}
