import { type Dec, toDecimalString } from '@orvelle/wealth/decimal.ts';
import { formatExactMoney } from '@orvelle/wealth/display.ts';
import type { EvidenceKind, LedgerEventKind } from '@orvelle/wealth/vocab/record.ts';
import { wealthRefusal } from '../../refusal.ts';
import type { Book } from '../ledger/book.ts';
import type { Dated, Draft, Effect } from '../ledger/entry.ts';
import { type Holding, isActive } from '../ledger/holding.ts';
import { onDay } from '../typed/dates.ts';

/** All that a write may know. Writes are pure: they answer with drafts, or throw a refusal. */
export interface Desk {
  book: Book;
  today: string;
  evidence: EvidenceKind;
  newId(): string;
}

/** The entries of one receipt, and what the caller is told. */
export interface Change<Answer = object> {
  drafts: Draft[];
  answer: Answer;
}

export type Unkeyed<Request> = Request extends unknown ? Omit<Request, 'idempotencyKey'> : never;

export const draftFor = (
  { today, evidence }: Desk,
  { id }: Pick<Holding, 'id'>,
  kind: LedgerEventKind | null,
  effect: Effect & Partial<Dated> = {},
): Draft => ({ holdingId: id, kind, evidence, ...onDay(today), ...effect });

export const stating = (value: Dec, quantity?: Dec): Effect => ({
  stated: { value: toDecimalString(value), quantity: quantity && toDecimalString(quantity) },
});

export function holdingIn(book: Book, id: string): Holding {
  const holding = book.find(id);
  if (!holding) throw wealthRefusal('not_found');
  return holding;
}

export function activeHoldingIn(book: Book, id: string): Holding {
  const holding = holdingIn(book, id);
  if (!isActive(holding)) throw wealthRefusal('conflict', 'That holding is no longer on your books.');
  return holding;
}

export const moneyInWords = (amount: Dec, currency: string) => formatExactMoney(amount, currency, 'en');
