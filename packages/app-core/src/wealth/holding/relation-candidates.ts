// The rows of the picker that says what a wrapper holds.
import { type DecimalString, sumDecimals, toDecimalString } from '@orvelle/wealth/decimal.ts';
import type { HoldingSearchResult } from '@orvelle/wealth/wire/holdings.ts';

export interface RelationCandidate {
  id: string;
  name: string;
  /** Null until a read has brought the holding with a figure. */
  base: DecimalString | null;
  baseCurrency: string;
}

/** The wrapper itself and the one it sits in would each close a loop. */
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

/** A ticked row is always drawn: unticking it is the only way back out. */
export function visibleCandidates(
  all: readonly RelationCandidate[],
  picked: readonly string[],
  query: string,
): RelationCandidate[] {
  const needle = query.trim().toLocaleLowerCase();
  return all.filter(({ id, name }) => picked.includes(id) || name.toLocaleLowerCase().includes(needle));
}

/** Null rather than an estimate that is off by a whole holding. */
export function insideTotal(
  all: readonly RelationCandidate[],
  picked: readonly string[],
): DecimalString | null {
  const known = picked.flatMap((id) => all.find((row) => row.id === id)?.base ?? []);
  return picked.length > 0 && known.length === picked.length ? toDecimalString(sumDecimals(known)) : null;
}
