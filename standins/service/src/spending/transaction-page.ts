import { type DecimalString, dec } from '@orvelle/wealth/decimal.ts';
import { folded } from '@orvelle/wealth/normalize.ts';
import type { MoneyDirection } from '@orvelle/wealth/vocab/spending.ts';
import type { TransactionPage } from '@orvelle/wealth/wire/spending.ts';
import { invalid } from '../refusal.ts';
import { inAccounts, keyOf, payeeOf, wentOut } from './overview.ts';
import { type Row, type Statement, transactionOf } from './spending.ts';

/** An empty list narrows nothing. */
export interface PageRequest {
  from?: string;
  to?: string;
  q?: string;
  category: string[];
  merchant: string[];
  accounts: string[];
  min?: DecimalString;
  max?: DecimalString;
  direction?: MoneyDirection;
  uncategorized?: boolean;
  cursor?: string;
  limit: number;
}

const isAmong = (ids: string[], id?: string | null) => ids.length === 0 || ids.includes(id ?? '');

/** The amount without its sign, in the base currency or, where there is no rate, as it was booked. */
const sizeOf = ({ base, amount }: Row) => (base ?? dec(amount)).abs();

function matching({ from, to, q, category, merchant, min, max, direction, uncategorized }: PageRequest) {
  const words = folded(q ?? '')
    .split(/\s+/)
    .filter(Boolean);
  function hasWords(row: Row) {
    const text = folded([row.merchant?.name, row.counterpartyName, row.description, row.note].join(' '));
    return words.every((word) => text.includes(word));
  }
  return (row: Row) =>
    (!from || row.day >= from) &&
    (!to || row.day <= to) &&
    isAmong(category, row.categoryId) &&
    isAmong(merchant, keyOf(payeeOf(row))) &&
    (!uncategorized || row.categoryId === null) &&
    (!direction || wentOut(row) === (direction === 'OUT')) &&
    (!min || sizeOf(row).gte(min)) &&
    (!max || sizeOf(row).lte(max)) &&
    (words.length === 0 || hasWords(row));
}

/** A cursor is a place in the order, not a count: rows that come or go meanwhile shift nothing. */
function after(cursor: string) {
  const [, day, serial] = /^(\d{4}-\d\d-\d\d)_(\d+)$/.exec(cursor) ?? [];
  if (!day) throw invalid('We could not understand the cursor.');
  return (row: Row) => row.day < day || (row.day === day && row.serial < Number(serial));
}

export function transactionPage(statement: Statement, request: PageRequest): TransactionPage {
  const { accounts, cursor, limit } = request;
  const matches = inAccounts(statement.rows, accounts).filter(matching(request));
  const rest = cursor ? matches.filter(after(cursor)) : matches;
  const last = rest.length > limit ? rest[limit - 1] : undefined;
  return {
    rows: rest.slice(0, limit).map((row) => transactionOf(statement, row)),
    total: matches.length,
    baseCurrency: statement.baseCurrency,
    nextCursor: last ? `${last.day}_${last.serial}` : null,
  };
}
