import {
  filterHoldingsList,
  type HoldingListFilter,
  needsUpdate,
} from '@orvelle/app-core/wealth/holdings/list-filter.ts';
import { groupHoldings, holdingsTotals } from '@orvelle/app-core/wealth/holdings/list-groups.ts';
import { awaitingRateCurrencies, oncePerRow, toListRow } from '@orvelle/app-core/wealth/holdings/list-row.ts';
import { type HoldingListSort, sortHoldings } from '@orvelle/app-core/wealth/holdings/list-sort.ts';
import type { HoldingListItem } from '@orvelle/wealth/wire/holdings.ts';
import { useMemo } from 'react';

/** A holding that a re-read left as it was keeps its row, and with it all that was worked out for that. */
const listRowOf = oncePerRow(toListRow);

/** The groups follow the chip and the search; the header's figures are always those of every row in hand. */
export function useListShape(
  items: HoldingListItem[],
  { filter, query, sort }: { filter: HoldingListFilter; query: string; sort: HoldingListSort },
) {
  const rows = useMemo(() => items.map(listRowOf), [items]);
  const figures = useMemo(
    () => ({
      totals: holdingsTotals(rows),
      needsUpdateCount: rows.filter(needsUpdate).length,
      awaitingCurrencies: awaitingRateCurrencies(rows),
    }),
    [rows],
  );
  // Filtering keeps the order, so sorting first gives the same list and a key press does not sort again.
  const sorted = useMemo(() => sortHoldings(rows, sort), [rows, sort]);
  const groups = useMemo(
    () => groupHoldings(filterHoldingsList(sorted, filter, query)),
    [sorted, filter, query],
  );
  return { ...figures, groups };
}
