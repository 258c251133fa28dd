import { type Book, openBook } from '../ledger/book.ts';
import type { Draft } from '../ledger/entry.ts';
import { foldHolding, type Holding } from '../ledger/holding.ts';

/** Above every stored entry, so that a draft counts as the last word. */
const FIRST_UNSAVED_SEQUENCE = 2 ** 40;

/** A holding as it would be with these drafts saved. Without one, the drafts must open it. */
export function holdingWith(holding: Holding | undefined, drafts: Draft[]): Holding {
  const kept = holding?.written ?? [];
  const id = holding?.id ?? drafts[0]?.holdingId;
  const added = drafts
    .filter(({ holdingId }) => holdingId === id)
    .map((draft, index) => ({
      ...draft,
      sequence: FIRST_UNSAVED_SEQUENCE + kept.length + index,
      receiptId: '',
      recordedAt: '',
    }));
  return foldHolding([...kept, ...added])!;
}

/** What an undo would leave of a holding. */
export const holdingWithout = ({ written }: Holding, undoneId: string) =>
  foldHolding(written.filter(({ receiptId }) => receiptId !== undoneId));

/** The book with this holding in place of its earlier self, or added. */
export const bookWith = (book: Book, holding: Holding): Book =>
  openBook(
    book,
    book.find(holding.id)
      ? book.holdings.map((other) => (other.id === holding.id ? holding : other))
      : [...book.holdings, holding],
  );
