import type { BankStore } from '../banks/bank-store.ts';
import { type Spending, transactionOf } from '../spending/spending.ts';
import type { Book } from '../wealth/ledger/book.ts';
import { inOrderOfEvents } from '../wealth/ledger/entry.ts';
import type { Holding } from '../wealth/ledger/holding.ts';
import { figure } from '../wealth/ledger/money.ts';
import { contributesOn, signedPart, stakeIn, worthOn } from '../wealth/ledger/worth.ts';
import type { Ledger } from '../wealth/routes/ledger-access.ts';

export interface RecordSources {
  ledger: Ledger;
  spending: Spending;
  bankStore: BankStore;
}

export type WholeRecord = ReturnType<typeof wholeRecordOf>;

function holdingOf(book: Book, holding: Holding, today: string) {
  const { written: _, positions: _all, basis: _cost, share: _part, latest, entries, ...facts } = holding;
  const worth = worthOn(book, holding, today);
  return {
    ...facts,
    standing: latest.exit?.exit ?? 'active',
    quantity: holding.isMoney ? null : figure(latest.quantity),
    value: figure(worth.native),
    baseValue: figure(worth.base),
    // The values above are those of the whole holding. Debts count as positive there, and what lies in a
    // wrapper counts twice. These parts add up to the net worth.
    netWorthPart: contributesOn(book, holding, today) ? figure(signedPart(stakeIn(worth))) : '0',
    entries: entries.toSorted(inOrderOfEvents),
  };
}

/**
 * All that a workspace has on record, also what it has sold, archived or disconnected. Changes that
 * were undone are left out.
 */
export function wholeRecordOf({ ledger, spending, bankStore }: RecordSources, workspaceId: string) {
  const book = ledger.store.book(workspaceId);
  const { holdings, find: _, childrenOf: _children, ...settings } = book;
  const statement = spending.statementOf(workspaceId);
  const today = ledger.todayOf(book);
  return {
    exportedOn: today,
    settings,
    holdings: holdings.map((holding) => holdingOf(book, holding, today)),
    bankAccounts: bankStore.connections(workspaceId).flatMap((connection) =>
      bankStore.accountsOf(workspaceId, connection).map(({ id, name, currency, ibanMasked, balance }) => ({
        id,
        name,
        bank: connection.institution.name,
        isConnected: connection.status !== 'DISCONNECTED',
        ibanMasked,
        currency,
        balance,
      })),
    ),
    transactions: statement.rows.map((row) => transactionOf(statement, row)),
    categories: spending.categoriesOf(workspaceId),
    rules: spending.rulesOf(workspaceId),
  };
}
