import type { HoldingStatus } from '@orvelle/wealth/vocab/record.ts';
import { type HoldingListRow, oncePerRow } from './list-row.ts';

/** The list's filters, in the order in which their chips are drawn. */
export const FILTERS = ['ALL', 'NEEDS_UPDATE', 'ARCHIVED'] as const;
export type HoldingListFilter = (typeof FILTERS)[number];

/** The ways in which a link, also one by an assistant, asks for the holdings that need an update. */
const NEEDS_UPDATE_PARAMS: readonly string[] = [
  'needs-update',
  'needs-value',
  'needs_value',
  'incomplete',
  'unpriced',
  'due',
  'stale',
];

/** Reads the filter from a link. None opens the archive, since the page always starts on what is held now. */
export function listFilterFromParam(param: string | null): HoldingListFilter | null {
  return param !== null && NEEDS_UPDATE_PARAMS.includes(param.trim().toLowerCase()) ? 'NEEDS_UPDATE' : null;
}

export const statusForListFilter = (filter: HoldingListFilter): HoldingStatus =>
  filter === 'ARCHIVED' ? 'ARCHIVED' : 'ACTIVE';

/** Whether the value needs an update. A missing cost or date does not count. */
export const needsUpdate = (row: HoldingListRow) =>
  row.freshness !== 'fresh' || row.value.native == null || row.unpriced;

const fold = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();

const searchTextOf = oncePerRow(({ name, account, type }: HoldingListRow) =>
  fold(`${name} ${account?.name ?? ''} ${type.label}`),
);

/** Whether a row answers to the typed text, whatever its case and accents. */
function matchesQuery(text: string): (row: HoldingListRow) => boolean {
  const wanted = fold(text.trim());
  return (row) => wanted === '' || searchTextOf(row).includes(wanted);
}

/** The archive is a read of its own, so its chip filters nothing here. */
export function filterHoldingsList(rows: readonly HoldingListRow[], filter: HoldingListFilter, text: string) {
  const matches = matchesQuery(text);
  return rows.filter((row) => (filter !== 'NEEDS_UPDATE' || needsUpdate(row)) && matches(row));
}
