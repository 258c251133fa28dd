import { type Dec, type DecimalString, dec, HUNDRED, toDecimalString } from '@orvelle/wealth/decimal.ts';
import type { Book } from './book.ts';
import { type Holding, isHeldIn, isOnBooks } from './holding.ts';

// Money on a part-owned holding is told either for the whole of it or for the reader's part. What turns one
// into the other is kept here. None of it is rounded: that is left to whoever stores or shows the amount.

const WHOLE = dec(1);

/** The holding, followed by the wrappers that it counts through on that day, the outermost last. */
export function withWrappers(book: Book, holding: Holding, day: string): Holding[] {
  const parent = book.find(holding.parentId);
  const isCounted = parent && (isOnBooks(parent, day) || isHeldIn(parent, holding, day));
  return isCounted ? [holding, ...withWrappers(book, parent, day)] : [holding];
}

/** The reader's part of a holding through every wrapper that counts it, from 0 to 1. */
export const ownShareOn = (book: Book, holding: Holding, day: string): Dec =>
  withWrappers(book, holding, day).reduce((part, { share }) => part.times(share), WHOLE);

/**
 * The share of a holding that the reader's own money stands for. On a holding that is not theirs at all, an
 * amount can only be that of the whole.
 */
export const shareOrWhole = (ownShare: Dec): Dec => (ownShare.isZero() ? WHOLE : ownShare);

export const asPercent = (share: Dec): DecimalString => toDecimalString(share.times(HUNDRED));

/**
 * How much a sale brings into an account when the reader's part of the price is `ownPart`. Co-owners of both
 * holdings bring in their part too: of a flat and an account held at 50 percent each, a part of 100 raises
 * the account by 200, and nobody's net worth moves.
 */
export function depositFromSale(ownPart: Dec, soldShare: Dec, accountShare: Dec): Dec {
  const ofSold = shareOrWhole(soldShare);
  return ownPart.div(ofSold.gt(accountShare) ? ofSold : accountShare);
}
