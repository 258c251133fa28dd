import { randomUUID } from 'node:crypto';
import { type Dec, dec } from '@orvelle/wealth/decimal.ts';
import type {
  CategoryRule,
  SpendingAccount,
  SpendingCategory,
  SpendingTransaction,
} from '@orvelle/wealth/wire/spending.ts';
import type { BankStore } from '../banks/bank-store.ts';
import { wealthRefusal } from '../refusal.ts';
import { figure } from '../wealth/ledger/money.ts';
import { convert } from '../wealth/market/exchange-rates.ts';
import type { Ledger } from '../wealth/routes/ledger-access.ts';
import {
  colourAt,
  type SpendingStore,
  type StoredCategory,
  type StoredTransaction,
} from './spending-store.ts';

/**
 * A transaction at its day's rate. Totals add these rounded amounts, so the rows always add up to them.
 * `ownMove` is what the filing says, where it says something else than the bank: see `isOwnMove`.
 */
export interface Row extends StoredTransaction {
  /** Null while there is no rate. */
  base: Dec | null;
}

/** All that a workspace's banks have fed. */
export interface Statement {
  baseCurrency: string;
  /** Newest first. */
  rows: Row[];
  accounts: SpendingAccount[];
  categories: StoredCategory[];
}

export type Spending = ReturnType<typeof openSpending>;

/**
 * Whoever files a payment as a transfer, or a transfer as spending, knows better than the bank. In the
 * category of its own kind a transaction lies by itself, also after a merge, and there the bank's word holds.
 */
const isOwnMove = ({ ownMove, kind }: StoredTransaction, category: StoredCategory | undefined) =>
  category?.countsAs === 'TRANSFER' ||
  (ownMove && (!category || (kind !== null && category.kinds.includes(kind))));

/** The one way to transactions, categories and rules, for routes and tools alike. */
export function openSpending(store: SpendingStore, banks: BankStore, ledger: Ledger) {
  const switches = { isClosed: false };
  const valued = new WeakMap<StoredTransaction[], Pick<Statement, 'baseCurrency' | 'rows'>>();

  function valuedRows(workspaceId: string) {
    const stored = store.transactions(workspaceId);
    const { baseCurrency } = ledger.store.book(workspaceId);
    if (valued.get(stored)?.baseCurrency !== baseCurrency) {
      const categories = new Map(store.categories(workspaceId).map((category) => [category.id, category]));
      const rows = stored.map((row) => ({
        ...row,
        ownMove: isOwnMove(row, categories.get(row.categoryId ?? '')),
        base: convert(dec(row.amount), row.currency, baseCurrency, row.day),
      }));
      valued.set(stored, { baseCurrency, rows });
    }
    return valued.get(stored)!;
  }

  function statementOf(workspaceId: string): Statement {
    const { baseCurrency, rows } = valuedRows(workspaceId);
    const connections = banks.connections(workspaceId);
    const accounts = banks
      .accounts(workspaceId)
      .filter(({ id }) => rows.some(({ accountId }) => accountId === id))
      .map(({ id, name, connectionId }) => {
        const bank = connections.find((connection) => connection.id === connectionId)!.institution.name;
        return { id, name, connectionId, bank };
      });
    return { baseCurrency, rows, accounts, categories: store.categories(workspaceId) };
  }

  function categoriesOf(workspaceId: string): SpendingCategory[] {
    const filed = Map.groupBy(store.transactions(workspaceId), ({ categoryId }) => categoryId);
    return store.categories(workspaceId).map(({ kinds: _, ...category }) => ({
      ...category,
      transactionCount: filed.get(category.id)?.length ?? 0,
    }));
  }

  /** The assistant finds a category by its name, so no two may share one. */
  function demandFreeName(workspaceId: string, name: string, ownId?: string) {
    const taken = store
      .categories(workspaceId)
      .find((category) => category.id !== ownId && category.name.toLowerCase() === name.toLowerCase());
    if (taken) throw wealthRefusal('conflict', `There is already a category named "${taken.name}".`);
  }

  return {
    store,
    switches,
    statementOf,
    categoriesOf,
    demandFreeName,
    demandOpen() {
      if (switches.isClosed) throw wealthRefusal('not_found', 'Spending is not open for this account.');
    },
    rulesOf(workspaceId: string): CategoryRule[] {
      const categories = store.categories(workspaceId);
      return store.rules(workspaceId).map((rule) => {
        const { id, name, colour, icon } = byId(categories, rule.categoryId);
        return { id: rule.id, label: rule.label, category: { id, name, colour, icon } };
      });
    },
    saveNote(workspaceId: string, id: string, note: string | null) {
      const statement = statementOf(workspaceId);
      const row = byId(statement.rows, id);
      store.setNote(workspaceId, id, note);
      return transactionOf(statement, { ...row, note });
    },
    createCategory(workspaceId: string, name: string) {
      demandFreeName(workspaceId, name);
      const id = randomUUID();
      const looks = { name, icon: 'tag', colour: colourAt(store.categories(workspaceId).length) };
      store.saveCategory(workspaceId, {
        id,
        ...looks,
        countsAs: 'SPEND',
        hidden: false,
        system: false,
        kinds: [],
      });
      return byId(categoriesOf(workspaceId), id);
    },
  };
}

/** Refuses an id that is not among them, such as one of another workspace. */
export function byId<Item extends { id: string }>(items: Item[], id: string): Item {
  const found = items.find((item) => item.id === id);
  if (!found) throw wealthRefusal('not_found');
  return found;
}

export function transactionOf(
  { baseCurrency, accounts, categories }: Statement,
  row: Row,
): SpendingTransaction {
  const { id, status, ownMove, note, merchant, counterpartyName, description, base } = row;
  const category = categories.find((candidate) => candidate.id === row.categoryId);
  return {
    id,
    bookingDate: row.day,
    status,
    ownMove,
    note,
    amount: {
      native: { amount: row.amount, currency: row.currency },
      base: base && { amount: figure(base), currency: baseCurrency },
    },
    account: { id: row.accountId, name: byId(accounts, row.accountId).name },
    merchant,
    counterpartyName,
    description,
    category: category ? { id: category.id, name: category.name } : null,
  };
}
