// What a bank's account writes into the books. Which holding it feeds is a fact of that holding,
// so undoing a receipt takes the link back with the figures.
import { type Dec, dec, ZERO } from '@orvelle/wealth/decimal.ts';
import { wealthRefusal } from '../refusal.ts';
import type { Book } from '../wealth/ledger/book.ts';
import type { Dated, Draft } from '../wealth/ledger/entry.ts';
import { type Holding, isActive } from '../wealth/ledger/holding.ts';
import { onDay } from '../wealth/typed/dates.ts';
import { type Desk, draftFor, stating } from '../wealth/writes/desk.ts';
import { typeIn } from '../wealth/writes/open-holding.ts';
import type { StoredAccount } from './bank-store.ts';

/** The balance at the end of earlier days, oldest first. */
export type History = [on: Dated, balance: Dec][];

export const holdingFedBy = (book: Book, { id }: StoredAccount) =>
  book.holdings.findLast(({ bankAccountId }) => bankAccountId === id);

/** `connected` are the workspace's live accounts: a disconnected one feeds nothing. */
export function handKeptCash(book: Book, currency: string, connected: StoredAccount[]) {
  // Not by the link alone: an undo may bring one back whose account has gone on to feed another.
  const fed = connected.map((account) => holdingFedBy(book, account));
  return book.holdings.filter(
    (holding) =>
      takesBalance(book, holding, currency) && holding.type.superclass === 'CASH' && !fed.includes(holding),
  );
}

export const takesBalance = (book: Book, holding: Holding, currency: string) =>
  holding.isMoney &&
  holding.currency === currency &&
  isActive(holding) &&
  book.childrenOf(holding).length === 0;

/** Today's balance is the one listed row. Rebuilt months would drown all else in the recent changes. */
export function feedDrafts(desk: Desk, id: string, account: StoredAccount, history: History = []): Draft[] {
  const facts = { bankAccountId: account.id };
  const rebuilt: Desk = { ...desk, evidence: 'DERIVED' };
  // Else all that it differs from a balance which the reader has explained that day would count as earned.
  const balance = (value: Dec) => ({ isUnexplained: true, ...stating(value) });
  return [
    draftFor(desk, { id }, 'VALUATION', { facts, ...balance(dec(account.balance?.amount ?? ZERO)) }),
    ...history.map(([on, value]) => draftFor(rebuilt, { id }, null, { ...on, ...balance(value) })),
  ];
}

/**
 * For a holding that the reader has kept. The balance is stated again wherever an entry of theirs would otherwise
 * stand against it until the bank's next one.
 */
export function takeoverDrafts(desk: Desk, target: Holding, account: StoredAccount, history: History) {
  const restated = target.entries.flatMap(({ occurredOn, precision, closesPeriod }): History => {
    const known = history.findLast(([on]) => on.occurredOn <= occurredOn);
    return known && occurredOn < desk.today ? [[{ occurredOn, precision, closesPeriod }, known[1]]] : [];
  });
  return feedDrafts(desk, target.id, account, [...history, ...restated]);
}

export function openingDrafts(
  desk: Desk,
  id: string,
  account: StoredAccount,
  bank: string,
  history: History,
) {
  const [first, ...rest] = feedDrafts(desk, id, account, history) as [Draft, ...Draft[]];
  const { name, currency, kind } = account;
  const type = typeIn(desk.book, kind === 'SAVINGS' ? 'savings-account' : 'checking-account');
  const facts = { ...first.facts, name, type, currency, attributes: { institution: bank } };
  return [{ ...first, opens: { unit: type.unit, quantity: '0' }, facts }, ...rest];
}

/** The account's own holding goes from every day of the books, and `target` takes over its figures. */
export function mergeDrafts(desk: Desk, account: StoredAccount, own: Holding, target: Holding): Draft[] {
  const history = own.positions.flatMap(
    ({ entry: { occurredOn, stated } }): History =>
      stated && occurredOn < desk.today ? [[onDay(occurredOn), dec(stated.value)]] : [],
  );
  if (desk.book.holdings.some(({ securedBy }) => securedBy.includes(own.id)))
    throw wealthRefusal('conflict', `A debt is secured by ${own.name}. Change that first.`);
  return [
    ...takeoverDrafts(desk, target, account, history),
    draftFor(desk, own, null, { mergedInto: target.id }),
  ];
}

/** The receipts of all that the account has written on a holding. */
export const receiptsOf = ({ written }: Holding, { id }: StoredAccount) =>
  new Set(written.filter(({ facts }) => facts?.bankAccountId === id).map(({ receiptId }) => receiptId));
