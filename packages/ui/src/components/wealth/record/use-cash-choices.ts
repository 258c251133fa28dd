import { readActiveHoldings } from '@orvelle/app-core/wealth/holdings/read-holdings.ts';
import { proceedsChoices, type SoldHolding } from '@orvelle/app-core/wealth/record/sale-draft.ts';
import { WEALTH_QUERY_ROOT } from '@orvelle/app-core/wealth/stale-reads.ts';
import { useQuery } from '@tanstack/react-query';
import { useWealthApi } from '../api.ts';
import { useWorkspace } from '../workspace.ts';

const NO_CHOICES: ReturnType<typeof proceedsChoices> = { accounts: [], leavesOutCurrencies: false };

/** Where a sale's money can go, read at each opening. A failed read leaves the choices as they were. */
export function useCashChoices(sold: SoldHolding, open: boolean) {
  const api = useWealthApi();
  const { data = NO_CHOICES } = useQuery({
    queryKey: [WEALTH_QUERY_ROOT, 'cash-choices', sold.id, sold.currency, useWorkspace().key],
    async queryFn() {
      const holdings = await readActiveHoldings(api);
      if (!holdings) throw new Error('The active holdings could not be read.');
      return proceedsChoices(sold, holdings);
    },
    enabled: open,
    staleTime: 0,
    gcTime: 0,
  });
  return data;
}
