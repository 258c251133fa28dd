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

/** A holding that a new read brings unchanged keeps its row, and with it all that was worked out for it. */
const listRowOf = oncePerRow(toListRow);

interface ListQuestion {
  filter: HoldingListFilter;
  query: string;
  sort: HoldingListSort;
  /** The holdings whose "Still correct" is on its way to the service. */
  confirmingIds: readonly string[];
}

/** The groups follow the chip and the search; the header's figures are always those of every row in hand. */
export function useListShape(items: HoldingListItem[], { filter, query, sort, confirmingIds }: ListQuestion) {
  const { rows, allGroups, ...figures } = useMemo(() => shapeAll(items, sort), [items, sort]);
  // "Needs update" is worked off row after row. Each row leaves with its press, so that the next one comes up
  // at once however long the service takes, and is back if the service refuses.
  const { asPressed, needsUpdateCount } = useMemo(() => {
    const asPressed = rows.map((row) =>
      confirmingIds.includes(row.id) ? { ...row, freshness: 'fresh' as const } : row,
    );
    return { asPressed, needsUpdateCount: asPressed.filter(needsUpdate).length };
  }, [rows, confirmingIds]);
  // Filtering keeps the order, so a key press does not sort again.
  const groups = useMemo(() => {
    const shown = filterHoldingsList(asPressed, filter, query);
    return shown.length === asPressed.length ? allGroups : groupHoldings(shown);
  }, [asPressed, allGroups, filter, query]);
  return { ...figures, groups, needsUpdateCount };
}

function shapeAll(items: HoldingListItem[], sort: HoldingListSort) {
  const asServed = items.map(listRowOf);
  const rows = sortHoldings(asServed, sort);
  const allGroups = groupHoldings(rows);
  return {
    rows,
    allGroups,
    totals: holdingsTotals(allGroups),
    awaitingCurrencies: awaitingRateCurrencies(asServed),
  };
}
