import type { ApiClient } from '@orvelle/app-core/api/api-routes.ts';
import { useDataRefresh } from '@orvelle/app-core/data-refresh/data-refresh.ts';
import { formatChange } from '@orvelle/app-core/wealth/format.ts';
import { WEALTH_QUERY_ROOT } from '@orvelle/app-core/wealth/stale-reads.ts';
import { changeOverRange } from '@orvelle/app-core/wealth/value-history.ts';
import type { GrowthRange } from '@orvelle/wealth/ranges.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { useWealthApi } from '../api.ts';
import { useWealthScreenKey } from '../loader/wealth-screen.tsx';
import { useMoneyOptions } from '../use-money-options.ts';

const NOT_FOUND = 404;

export const holdingQueryKey = (id: string) => [WEALTH_QUERY_ROOT, 'holding', id];

export async function readHolding(api: ApiClient, id: string): Promise<HoldingDetail> {
  const response = await api.wealth.holdings[':id'].$get({ param: { id } });
  if (!response.ok) throw new Error('holding', { cause: response.status });
  return response.json();
}

/**
 * The holding as last read, from the cache entry that the route loaded. Of several reads on their way only
 * the newest lands, and one that fails leaves the figures as they were.
 */
export function useHolding(initial: HoldingDetail) {
  const api = useWealthApi();
  const options = useMoneyOptions();
  const [range, setRange] = useState<GrowthRange>('1M');
  const { data: detail = initial, refetch } = useQuery({
    queryKey: useWealthScreenKey(holdingQueryKey(initial.id)),
    queryFn: () => readHolding(api, initial.id),
    // The control that wrote stays busy until this read has settled.
    retry: false,
  });

  async function refresh() {
    const { error } = await refetch();
    return { isGone: error?.cause === NOT_FOUND };
  }
  useDataRefresh('wealth', refresh);

  const { valueHistory, today, currency } = detail;
  const change = useMemo(
    () => formatChange({ ...changeOverRange(valueHistory, range, today), currency }, options),
    [valueHistory, range, today, currency, options],
  );

  return { detail, range, setRange, change, refresh };
}
