import { type Book, openBook } from '../ledger/book.ts';
import type { Draft } from '../ledger/entry.ts';
import { foldHolding, type Holding } from '../ledger/holding.ts';

/** Above every stored entry, so that a draft counts as the last word. */
const FIRST_UNSAVED_SEQUENCE = 2 ** 40;

/** A holding as it would be with these drafts saved. Without a holding, the drafts must open one. */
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

/** What an undo would leave of the book. */
export const bookWithout = (book: Book, undoneId: string): Book =>
  openBook(
    book,
    book.holdings.flatMap((holding) => {
      const kept = holding.written.filter(({ receiptId }) => receiptId !== undoneId);
      return kept.length < holding.written.length ? (foldHolding(kept) ?? []) : holding;
    }),
  );

/** The book with these drafts saved. */
export function bookAfter(book: Book, drafts: Draft[]): Book {
  let after = book;
  for (const [id, own] of Map.groupBy(drafts, ({ holdingId }) => holdingId))
    after = bookWith(after, holdingWith(book.find(id), own));
  return after;
}

/**
 * The book with this holding in place of its earlier self, or added. It is a layer over the given book, since
 * opening a large book anew is slow.
 */
function bookWith(book: Book, holding: Holding): Book {
  const earlier = book.find(holding.id);
  return {
    ...book,
    holdings: earlier
      ? book.holdings.with(book.holdings.indexOf(earlier), holding)
      : [...book.holdings, holding],
    find: (id) => (id === holding.id ? holding : book.find(id)),
    childrenOf: (wrapper) => [
      ...book.childrenOf(wrapper).filter((child) => child !== earlier),
      ...(holding.parentId === wrapper.id ? [holding] : []),
    ],
  };
}
