import { customPeriod, holdsDay, periodFor } from '@orvelle/wealth/spending-period.ts';
import { MONEY_DIRECTIONS } from '@orvelle/wealth/vocab/spending.ts';
import type { DaySpan } from '@orvelle/wealth/wire/spending.ts';
import { z } from 'zod';
import { lastReadOn } from '../banks/bank-reads.ts';
import { wealthRefusal } from '../refusal.ts';
import {
  amountBound,
  calendarGranularity,
  categoryName,
  MAX_GROUPS,
  note,
  periodDay,
} from '../spending/fields.ts';
import {
  type Group,
  inAccounts,
  inSpan,
  keyOf,
  payeeOf,
  spendingOverviewOf,
  spentBy,
  UNFILED,
} from '../spending/overview.ts';
import { byId, type Row, type Statement } from '../spending/spending.ts';
import { payeeKeyOf } from '../spending/spending-store.ts';
import { transactionPage } from '../spending/transaction-page.ts';
import { figure } from '../wealth/ledger/money.ts';
import { keyedTool } from './books/books-write.ts';
import { cursor, explained, figureField, flag, limit, optionalKey } from './books/fields.ts';
import { InvalidInput } from './read-input.ts';
import { type Call, readingTool } from './tool.ts';

const id = z.string().max(200);
const ids = (description: string) => z.array(id).max(500).default([]).describe(description);
const accounts = ids('Bank accounts, by their ids in wealth_spending.');
const size = (description?: string) => explained(figureField.pipe(amountBound).optional(), description);

const TOP_MERCHANTS = 3;

function statementOf(call: Call) {
  call.spending.demandOpen();
  return call.spending.statementOf(call.workspace().id);
}

/**
 * Refuses an account or a merchant that is not on the statement, such as one given by its name. Its total
 * would be zero, as if nothing had been spent.
 */
function demandKnown({ accounts: known, rows }: Statement, accounts: string[], merchants: string[] = []) {
  const isAccount = (id: string) => known.some((account) => account.id === id);
  if (!accounts.every(isAccount))
    throw wealthRefusal('not_found', 'There is no bank account of that id.', {
      choices: known.map(({ id, name }) => ({ id, name })),
    });
  if (!merchants.every((key) => rows.some((row) => keyOf(payeeOf(row)) === key)))
    throw wealthRefusal('not_found', 'There is no merchant of that key. wealth_spending lists the keys.');
}

const categoryOf = ({ categories }: Statement, row: Row): Group =>
  categories.find((category) => category.id === row.categoryId) ?? UNFILED;

function categoryNamed({ categories }: Statement, wanted: string) {
  const found = categories.find(
    ({ id, name }) => id === wanted || name.toLowerCase() === wanted.toLowerCase(),
  );
  if (found) return found;
  throw wealthRefusal('not_found', 'There is no category of that name.', {
    choices: categories.filter(({ hidden }) => !hidden).map(({ name }) => name),
  });
}

const groupAnswer = ({ group, spent, members }: ReturnType<typeof spentBy>[number]) => ({
  key: keyOf(group),
  label: group.name,
  spent: figure(spent),
  transactionCount: members.length,
});

const targetOf = (row: Row) => ({
  id: row.id,
  label: `${payeeOf(row).name}, ${row.day}, ${row.amount} ${row.currency}`,
});

export const spending = readingTool({
  name: 'wealth_spending',
  description:
    'Spending and income of a period, from connected banks, by category or by merchant: groceries, rent, ' +
    "subscriptions. Moves between the user's own accounts are in no total.",
  input: {
    granularity: z.enum([...calendarGranularity.options, 'custom']).default('month'),
    anchor: periodDay.optional().describe('A day of the period; today when left out.'),
    from: periodDay.optional().describe('With to, a period of its own.'),
    to: periodDay.optional(),
    accounts,
    group_by: z.enum(['category', 'merchant']).default('category'),
    limit: limit(10, MAX_GROUPS),
  },
  read(call, { granularity, anchor = call.localToday, from, to, accounts, group_by, limit }) {
    const statement = statementOf(call);
    demandKnown(statement, accounts);
    const isCalendar = granularity !== 'custom' && !from && !to;
    const period = isCalendar ? periodFor(granularity, anchor) : from && to && customPeriod(from, to);
    if (!period) throw new InvalidInput('a period of its own needs both from and to.');
    const overview = spendingOverviewOf(statement, { period, accountIds: accounts, today: call.localToday });
    const { hasData, baseCurrency, previousPeriod, dataFrom, dataTo, unconvertedCount } = overview;
    const groups = spentBy(
      inSpan(inAccounts(statement.rows, accounts), period),
      group_by === 'merchant' ? payeeOf : (row) => categoryOf(statement, row),
    );
    const lastRead = (accountId: string, span: DaySpan) =>
      lastReadOn(call.banks.context, call.workspace().id, accountId, span);
    const bothPeriods = { from: previousPeriod.from, to: period.to };
    const endsWithin = overview.accounts.some(({ id }) => {
      const day = (accounts.length === 0 || accounts.includes(id)) && lastRead(id, bothPeriods);
      return day && holdsDay(bothPeriods, day);
    });
    return {
      hasData,
      message: hasData ? undefined : 'No bank is connected, so there is no spending to show.',
      baseCurrency,
      period,
      previousPeriod,
      dataFrom,
      dataTo,
      totals: {
        spent: overview.moneyOut,
        income: overview.moneyIn,
        saved: overview.net,
        // Less would seem to be spent since a bank is no longer read.
        previousSpent: endsWithin ? undefined : overview.previousMoneyOut,
      },
      unconvertedCount,
      groupBy: group_by,
      groupCount: groups.length,
      groups: groups.slice(0, limit).map((total) => ({
        ...groupAnswer(total),
        topMerchants:
          group_by === 'category'
            ? spentBy(total.members, payeeOf).slice(0, TOP_MERCHANTS).map(groupAnswer)
            : undefined,
      })),
      accounts: overview.accounts.map((account) => ({
        ...account,
        nothingSince: lastRead(account.id, period),
      })),
    };
  },
});

export const transactions = readingTool({
  name: 'wealth_transactions',
  description:
    'Single bank transactions, newest first. Below zero is money out. Rows with ownMove are in no total.',
  input: {
    from: periodDay.optional(),
    to: periodDay.optional(),
    q: z.string().optional().describe('Words to look for.'),
    categories: ids('Ids or names.'),
    merchants: ids('Their keys in wealth_spending.'),
    accounts,
    min: size('In the base currency, without a sign.'),
    max: size(),
    direction: z.enum(MONEY_DIRECTIONS).optional(),
    uncategorized: flag(),
    cursor,
    limit: limit(50, 200),
  },
  read(call, { categories, merchants, ...request }) {
    const statement = statementOf(call);
    demandKnown(statement, request.accounts, merchants);
    const category = categories.map((wanted) => categoryNamed(statement, wanted).id);
    return transactionPage(statement, { ...request, category, merchant: merchants });
  },
});

const updateTransaction = keyedTool({
  name: 'wealth_transaction_update',
  description: "Sets or removes the user's note on one transaction. What the bank booked cannot be changed.",
  input: {
    transaction_id: id.describe('From wealth_transactions.'),
    note: note.optional(),
    remove_note: flag(),
    idempotency_key: optionalKey,
  },
  plan(call, { transaction_id, note = null, remove_note = false }) {
    if (remove_note === (note !== null)) throw new InvalidInput('give either note or remove_note.');
    const row = byId(statementOf(call).rows, transaction_id);
    return {
      items: [{ label: 'Note', target: targetOf(row), before: row.note ?? undefined, after: note ?? 'None' }],
      commit: () => ({ ok: true, transaction: call.spending.saveNote(call.workspace().id, row.id, note) }),
    };
  },
});

export const categorize = keyedTool({
  name: 'wealth_categorize',
  description: 'Files transactions into a category. A transfer that is filed as spending counts as spent.',
  input: {
    transaction_ids: z.array(id).min(1).max(500).describe('From wealth_transactions.'),
    category: id.trim().describe('Its id or exact name.'),
    always: flag('Also all others of their payees, now and later. Only when the user wants it.'),
    idempotency_key: optionalKey,
  },
  plan(call, { transaction_ids, category: wanted, always }) {
    const statement = statementOf(call);
    const category = categoryNamed(statement, wanted);
    const named = new Set(transaction_ids.map((id) => byId(statement.rows, id)));
    const payees = new Map<string | null, { id: string; name: string }>();
    for (const row of always ? named : []) {
      const id = payeeKeyOf(row);
      if (!id)
        throw wealthRefusal(
          'validation',
          'The bank names no payee for this transaction, so no rule can be made for it.',
          { transactionId: row.id },
        );
      payees.set(id, { id, name: payeeOf(row).name });
    }
    const moving = statement.rows.filter(
      (row) => row.categoryId !== category.id && (named.has(row) || payees.has(payeeKeyOf(row))),
    );
    const movingFrom = Map.groupBy(moving, (row) => JSON.stringify([payeeOf(row).name, row.categoryId]));
    const rules = [...payees.values()];
    return {
      items: [
        ...[...movingFrom.values()].map(([row, ...others]) => ({
          label: others.length === 0 ? 'Category' : `Category of ${others.length + 1} transactions`,
          target: others.length === 0 ? targetOf(row!) : { id: row!.id, label: payeeOf(row!).name },
          before: categoryOf(statement, row!).name,
          after: category.name,
        })),
        ...rules.map(({ id, name }) => ({
          label: 'Always',
          target: { id, label: name },
          after: category.name,
        })),
      ],
      commit() {
        const { store } = call.spending;
        const workspaceId = call.workspace().id;
        store.file(
          workspaceId,
          moving.map(({ id }) => id),
          category.id,
        );
        for (const payee of rules) store.saveRule(workspaceId, payee, category.id);
        return {
          ok: true,
          category: category.name,
          changed: moving.length,
          rules: rules.map(({ name }) => name),
        };
      },
    };
  },
});

const createCategory = keyedTool({
  name: 'wealth_category_create',
  description: 'Adds a spending category, when none of those there are fits.',
  input: { name: categoryName, idempotency_key: optionalKey },
  plan(call, { name }) {
    const workspaceId = call.workspace().id;
    call.spending.demandOpen();
    call.spending.demandFreeName(workspaceId, name);
    return {
      items: [{ label: 'New category', after: name }],
      commit: () => ({ ok: true, category: call.spending.createCategory(workspaceId, name) }),
    };
  },
});

export const SPENDING_TOOLS = [spending, transactions, updateTransaction, categorize, createCategory];
