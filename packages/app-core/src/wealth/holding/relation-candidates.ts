// The rows of the picker that says what a wrapper holds.
import { type DecimalString, sumDecimals, toDecimalString } from '@orvelle/wealth/decimal.ts';
import type { HoldingSearchResult } from '@orvelle/wealth/wire/holdings.ts';

export interface RelationCandidate {
  id: string;
  name: string;
  /** The value in the base currency, once a read has brought it. */
  base?: DecimalString | null;
  baseCurrency: string;
}

/** Leaves out the wrapper itself and the one that it sits in: a holding inside itself would close a loop. */
export function offerable(
  rows: readonly HoldingSearchResult[],
  selfId: string,
  parentId: string | null,
): RelationCandidate[] {
  return rows
    .filter(({ id, type }) => id !== selfId && id !== parentId && type.side === 'ASSET')
    .map(({ id, name, value }) => ({ id, name, base: value.base, baseCurrency: value.baseCurrency }));
}

/** Each holding once, in the order first seen, with the latest name and figure known. */
export function mergeCandidates(
  first: readonly RelationCandidate[],
  extra: readonly RelationCandidate[],
): RelationCandidate[] {
  const byId = new Map<string, RelationCandidate>();
  for (const row of [...first, ...extra]) {
    const held = byId.get(row.id) ?? row;
    byId.set(row.id, { ...held, name: row.name, base: row.base ?? held.base });
  }
  return [...byId.values()];
}

/** The rows that fit the search, and all that are ticked, since only a listed row can be unticked. */
export function visibleCandidates(
  all: readonly RelationCandidate[],
  picked: readonly string[],
  query: string,
): RelationCandidate[] {
  const needle = query.trim().toLocaleLowerCase();
  return all.filter(({ id, name }) => picked.includes(id) || name.toLocaleLowerCase().includes(needle));
}

/**
 * What all picked holdings are worth together. Null if one of them has no known value, since the sum would
 * then be off by a whole holding.
 */
export function insideTotal(
  all: readonly RelationCandidate[],
  picked: readonly string[],
): DecimalString | null {
  const known = picked.flatMap((id) => all.find((row) => row.id === id)?.base ?? []);
  return picked.length > 0 && known.length === picked.length ? toDecimalString(sumDecimals(known)) : null;
}
