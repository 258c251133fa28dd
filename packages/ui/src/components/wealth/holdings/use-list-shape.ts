import {
  filterHoldingsList,
  type HoldingListFilter,
  needsUpdate,
} from '@orvelle/app-core/wealth/holdings/list-filter.ts';
import {
  groupHoldings,
  holdingsTotals,
  type SuperclassGroup,
} from '@orvelle/app-core/wealth/holdings/list-groups.ts';
import {
  awaitingRateCurrencies,
  type HoldingListRow,
  oncePerRow,
  toListRow,
} from '@orvelle/app-core/wealth/holdings/list-row.ts';
import { type HoldingListSort, sortHoldings } from '@orvelle/app-core/wealth/holdings/list-sort.ts';
import type { HoldingListItem } from '@orvelle/wealth/wire/holdings.ts';
import { useMemo, useState } from 'react';

/** A holding that a new read brings unchanged keeps its row, and with it all that was worked out for it. */
const listRowOf = oncePerRow(toListRow);

/** The groups follow the chip and the search; the header's figures are always those of every row in hand. */
export function useListShape(
  items: HoldingListItem[],
  { filter, query, sort }: { filter: HoldingListFilter; query: string; sort: HoldingListSort },
) {
  const { rows, allGroups, ...figures } = useMemo(() => shapeAll(items, sort), [items, sort]);
  // Filtering keeps the order, so a key press does not sort again.
  const groups = useMemo(() => {
    const shown = filterHoldingsList(rows, filter, query);
    return shown.length === rows.length ? allGroups : groupHoldings(shown);
  }, [rows, allGroups, filter, query]);
  return { ...figures, groups: useSteadyPlaces(groups, `${filter} ${sort} ${query}`) };
}

const placesOf = (groups: SuperclassGroup[]) =>
  new Map(groups.flatMap(({ rows }) => rows).map(({ id }, place) => [id, place]));

/**
 * Rows and groups keep their places while only their figures change. Whoever goes down the list and corrects one value
 * after the other would otherwise aim at a row and press the one that has taken its place. The list is put in order
 * anew when it is opened, filtered or sorted, and when a holding is added.
 */
function useSteadyPlaces(groups: SuperclassGroup[], question: string) {
  const [first, setFirst] = useState({ question, groups });
  const places = useMemo(() => placesOf(first.groups), [first]);
  const isSteady =
    first.question === question && groups.every(({ rows }) => rows.every(({ id }) => places.has(id)));
  if (!isSteady) setFirst({ question, groups });
  return useMemo(() => {
    if (!isSteady || groups === first.groups) return groups;
    const byPlace = (a: HoldingListRow, b: HoldingListRow) => places.get(a.id)! - places.get(b.id)!;
    return groups
      .map((group) => ({ ...group, rows: group.rows.toSorted(byPlace) }))
      .sort((a, b) => byPlace(a.rows[0]!, b.rows[0]!));
  }, [groups, isSteady, first, places]);
}

function shapeAll(items: HoldingListItem[], sort: HoldingListSort) {
  const asServed = items.map(listRowOf);
  const rows = sortHoldings(asServed, sort);
  const allGroups = groupHoldings(rows);
  return {
    rows,
    allGroups,
    totals: holdingsTotals(allGroups),
    needsUpdateCount: rows.filter(needsUpdate).length,
    awaitingCurrencies: awaitingRateCurrencies(asServed),
  };
}
