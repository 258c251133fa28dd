import type { LedgerEventKind } from '@orvelle/wealth/vocab/record.ts';
import { wealthRefusal } from '../../refusal.ts';
import { type Book, closesLoop } from '../ledger/book.ts';
import { type Entry, inOrderOfEvents } from '../ledger/entry.ts';
import { isFlow, isTakenForAll } from '../ledger/explained-balance.ts';

export const UNDO_WINDOW_DAYS = 30;
const DAY_MS = 86_400_000;

/** Each of these stands apart from the holding's figures, and from the others. */
const OWN_SUBJECTS: (LedgerEventKind | null)[] = [null, 'SHARE', 'RATE', 'RECLASSIFY', 'RESTRUCTURE'];

export const isWithinUndoWindow = ({ recordedAt }: Entry, now: Date) =>
  now.getTime() - Date.parse(recordedAt) <= UNDO_WINDOW_DAYS * DAY_MS;

/** Throws unless the receipt can be taken back whole and leave a sound book. */
export function checkUndo(book: Book, receiptId: string, now: Date) {
  const all = book.holdings.flatMap(({ entries }) => entries);
  const own = all.filter((entry) => entry.receiptId === receiptId);
  if (!own[0]) throw wealthRefusal('not_found');
  if (!isWithinUndoWindow(own[0], now))
    throw wealthRefusal('conflict', 'A change can only be undone within 30 days.');

  const others = all.filter((entry) => entry.receiptId !== receiptId);
  const builtOn = others.filter((other) =>
    own.some((entry) => other.sequence > entry.sequence && buildsOn(book, other, entry)),
  );
  // Nobody can undo a correction that no list shows, so that is not asked for.
  if (builtOn.some(({ kind }) => kind === null)) throw wealthRefusal('superseded');
  if (builtOn.length > 0 || own.some((entry) => reopensLoop(book, entry)))
    throw wealthRefusal('superseded', 'A later change already built on that one. Undo the later one first.');
}

function buildsOn(book: Book, later: Entry, entry: Entry): boolean {
  const { holdingId, opens, kind, facts = {} } = entry;
  if (later.holdingId !== holdingId)
    return !!opens && (later.facts?.parentId === holdingId || !!later.facts?.securedBy?.includes(holdingId));
  if (opens) return true;
  // What such a balance was told of the money holds without this entry, which was only a part of it.
  if (later.countsFromBalance && isFlow(entry) && inOrderOfEvents(entry, later) < 0)
    return isTakenForAll(entry, later, book.find(holdingId)!.written);
  // A correction that no list shows has no Undo of its own. It stands in the way only where it would be misread.
  if (later.kind === null) return kind === 'REDENOMINATE' && later.statedCost !== undefined;
  if (!OWN_SUBJECTS.includes(kind)) return !OWN_SUBJECTS.includes(later.kind);
  return Object.keys(facts).some((key) => key in (later.facts ?? {}));
}

/** Going back into its earlier wrapper, a holding may find that wrapper inside itself by now. */
function reopensLoop(book: Book, entry: Entry): boolean {
  if (entry.facts?.parentId === undefined) return false;
  const holding = book.find(entry.holdingId)!;
  const earlier = holding.entries.findLast(
    ({ sequence, facts }) => sequence < entry.sequence && facts?.parentId !== undefined,
  );
  return closesLoop(book, holding, earlier?.facts?.parentId ?? null);
}
