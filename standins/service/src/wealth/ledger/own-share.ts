import { type Dec, type DecimalString, dec, HUNDRED, toDecimalString } from '@orvelle/wealth/decimal.ts';
import type { Book } from './book.ts';
import { type Holding, isOnBooks } from './holding.ts';

// Money on a part-owned holding is told either for the whole of it or for the reader's part. What turns one
// into the other is kept here. None of it is rounded: that is left to whoever stores or shows the amount.

const WHOLE = dec(1);

/** A holding with the wrappers that count it on a day, outermost last. */
export function withWrappers(book: Book, holding: Holding, day: string): Holding[] {
  const parent = book.find(holding.parentId);
  return parent && isOnBooks(parent, day) ? [holding, ...withWrappers(book, parent, day)] : [holding];
}

/** The reader's part of a holding through every wrapper that counts it, from 0 to 1. */
export const ownShareOn = (book: Book, holding: Holding, day: string): Dec =>
  withWrappers(book, holding, day).reduce((part, { share }) => part.times(share), WHOLE);

/** The share that an amount of the reader's own stands for. Of what is not theirs at all, it can only be the whole. */
export const toldShare = (ownShare: Dec): Dec => (ownShare.isZero() ? WHOLE : ownShare);

export const asPercent = (share: Dec): DecimalString => toDecimalString(share.times(HUNDRED));

/**
 * What the reader's part of a price brings into an account. Co-owners of both bring their part along, so that
 * a sale between holdings of one share moves nobody's net worth.
 */
export function landingOf(ownPart: Dec, soldShare: Dec, accountShare: Dec): Dec {
  const ofSold = toldShare(soldShare);
  return ownPart.div(ofSold.gt(accountShare) ? ofSold : accountShare);
}
