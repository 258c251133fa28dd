import { folded } from '@orvelle/wealth/normalize.ts';
import type { HoldingStatus } from '@orvelle/wealth/vocab/record.ts';
import type { HoldingListItem, HoldingListPage, HoldingSearchAnswer } from '@orvelle/wealth/wire/holdings.ts';
import type { Book } from '../ledger/book.ts';
import { freshnessOf, isUnpriced, lastConfirmedOf } from '../ledger/freshness.ts';
import { type Holding, isActive, isHeldIn, isOnBooks } from '../ledger/holding.ts';
import { figure } from '../ledger/money.ts';
import { type Worth, worthOn } from '../ledger/worth.ts';
import { undoableReceiptOf } from './activity.ts';

const MAX_SEARCH_RESULTS = 20;

/**
 * Whether the list counts a wrapper through its contents. Each of them counts at its own share, so they only
 * add up to the reader's part where the wrapper and all contents are held whole.
 */
function isCountedInside(book: Book, wrapper: Holding, day: string): boolean {
  const contents = book.childrenOf(wrapper).filter((child) => isHeldIn(wrapper, child, day));
  return contents.length > 0 && [wrapper, ...contents].every(({ share }) => share.eq(1));
}

/**
 * Whether the sums of the list include this holding. They count either a wrapper or what is inside it, never
 * both. The archive is a list with sums of its own.
 */
function addsToList(book: Book, holding: Holding, day: string): boolean {
  if (isActive(holding) && !isOnBooks(holding, day)) return false;
  let [inside, wrapper] = [holding, book.find(holding.parentId)];
  for (; wrapper && isHeldIn(wrapper, inside, day); wrapper = book.find(inside.parentId)) {
    if (!isCountedInside(book, wrapper, day)) return false;
    inside = wrapper;
  }
  return !isCountedInside(book, holding, day);
}

export function listItemOf(book: Book, worth: Worth, today: string, now: Date): HoldingListItem {
  const { holding, native, base, quote } = worth;
  const { id, name, type, side, unit, currency, latest } = holding;
  const sale = latest.exit?.exit === 'sold' ? latest.exit : null;
  const quantity = holding.isMoney ? native : latest.quantity;
  return {
    id,
    name,
    status: isActive(holding) ? 'ACTIVE' : 'ARCHIVED',
    type: { label: type.label, side, superclass: type.superclass },
    quantity: figure(quantity),
    unit,
    value: { base: figure(base), baseCurrency: book.baseCurrency, native: figure(native), currency },
    yourSharePercent: holding.sharePercent,
    yourShareApplies: true,
    expectedReturn: holding.rate,
    contributes: addsToList(book, holding, today),
    ownValueSuperseded: worth.isSuperseded,
    sold: sale !== null,
    saleReceiptId: sale && undoableReceiptOf(sale, now),
    freshness: {
      freshness: freshnessOf(book, worth, today),
      lastConfirmedOn: lastConfirmedOf(worth),
      lastPricedOn: quote?.pricedOn ?? null,
    },
    unpriced: isUnpriced(worth, today),
    livePriced: quote !== null,
    account: holding.account ? { name: holding.account } : null,
  };
}

/** The cursor is the number of a holding's first entry, so a write between two pages shifts nothing. */
export const cursorOf = ({ entries }: Holding) => entries[0]!.sequence;

export function listPageOf(
  book: Book,
  today: string,
  now: Date,
  { status, limit, cursor }: { status: HoldingStatus; limit: number; cursor: number },
): HoldingListPage {
  const rest = book.holdings.filter(
    (holding) => isActive(holding) === (status === 'ACTIVE') && cursorOf(holding) >= cursor,
  );
  const next = rest[limit];
  return {
    items: rest.slice(0, limit).map((holding) => listItemOf(book, worthOn(book, holding, today), today, now)),
    nextCursor: next ? String(cursorOf(next)) : null,
    baseCurrency: book.baseCurrency,
    hasArchived: !book.holdings.every(isActive),
    today,
  };
}

export function holdingsMatching(holdings: Holding[], query: string): Holding[] {
  const wanted = folded(query);
  return holdings.filter(({ name, account, attributes: { ticker, isin } }) =>
    [name, account, ticker, isin].some((text) => text && folded(text).includes(wanted)),
  );
}

export function searchIn(book: Book, today: string, query: string): HoldingSearchAnswer {
  const found = holdingsMatching(book.holdings.filter(isActive), query);
  return {
    results: found.slice(0, MAX_SEARCH_RESULTS).map((holding) => ({
      id: holding.id,
      name: holding.name,
      type: { side: holding.side },
      value: { base: figure(worthOn(book, holding, today).base), baseCurrency: book.baseCurrency },
    })),
  };
}
