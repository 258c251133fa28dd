import { toDecimalString } from '@orvelle/wealth/decimal.ts';
import type { HoldingCurrencyRequest } from '@orvelle/wealth/wire/holding-writes.ts';
import { invalid, wealthRefusal } from '../../refusal.ts';
import type { Book } from '../ledger/book.ts';
import type { Draft } from '../ledger/entry.ts';
import { type Holding, isArchived } from '../ledger/holding.ts';
import { aboveZero, readRate } from '../typed/figures.ts';
import { type Change, type Desk, draftFor, type Unkeyed } from './desk.ts';

const only = (draft: Draft): Change => ({ drafts: [draft], answer: {} });

export const confirm = (desk: Desk, holding: Holding) => only(draftFor(desk, holding, 'CONFIRM'));

/** Leaves on one receipt are one leave, so what was in the archive before its wrapper stays there. */
const leaveOf = ({ latest }: Holding) => latest.exit?.receiptId;

const withContents = (book: Book, holding: Holding): Holding[] => [
  holding,
  ...book
    .childrenOf(holding)
    .filter((child) => leaveOf(child) === leaveOf(holding))
    .flatMap((child) => withContents(book, child)),
];

/** Left alone on the books, what is inside a wrapper would count in full, and not by the wrapper's share. */
export const archive = (desk: Desk, holding: Holding): Change => ({
  drafts: withContents(desk.book, holding).map((each) =>
    draftFor(desk, each, 'ARCHIVE', { exit: 'archived' }),
  ),
  answer: {},
});

const NOT_RESTORABLE = {
  active: 'is already on your books.',
  sold: 'was sold. Undo the sale to bring it back.',
  given_up: 'was given away or written off. Undo that to bring it back.',
};

/** Nothing inside a wrapper comes back without it, for the same reason. */
function withWrapper(book: Book, holding: Holding): Holding[] {
  const wrapper = book.find(holding.parentId);
  const around = wrapper && isArchived(wrapper) ? withWrapper(book, wrapper) : [];
  return [...new Set([...around, ...withContents(book, holding)])];
}

export function restore(desk: Desk, holding: Holding): Change {
  const standing = holding.latest.exit?.exit ?? 'active';
  if (standing !== 'archived') throw wealthRefusal('conflict', `This holding ${NOT_RESTORABLE[standing]}`);
  return {
    drafts: withWrapper(desk.book, holding).map((each) => draftFor(desk, each, 'RESTORE')),
    answer: {},
  };
}

export function changeCurrency(desk: Desk, holding: Holding, request: Unkeyed<HoldingCurrencyRequest>) {
  const { currency, treatment, rate } = request;
  if (currency === holding.currency) throw invalid(`It is already kept in ${currency}.`);
  const conversionRate =
    treatment === 'CONVERT' ? toDecimalString(aboveZero(readRate(rate ?? ''))) : undefined;
  return only(draftFor(desk, holding, 'REDENOMINATE', { facts: { currency }, conversionRate }));
}
