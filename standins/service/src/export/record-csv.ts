import { withoutFormulas } from '@orvelle/utils/helpers/formula-guard.ts';
import type { WholeRecord } from './record.ts';

const FIGURES = ['quantity', 'amount', 'base_amount', 'net_worth_part'] as const;
const COLUMNS = [
  'record',
  'id',
  'date',
  'name',
  'kind',
  'account',
  'currency',
  ...FIGURES,
  'category',
  'note',
  'details',
] as const;

type Column = (typeof COLUMNS)[number];
type Line = Partial<Record<Column, string | null>>;

/** All that has no column of its own, so that the table holds as much as the JSON file. */
const details = (rest: object) => JSON.stringify(rest);

function linesOf(record: WholeRecord): Line[] {
  const { exportedOn, settings, holdings, bankAccounts, transactions, categories, rules } = record;
  /** Accounts of two banks often share a name. */
  function accountName({ id, name }: (typeof transactions)[number]['account']) {
    const namesakes = bankAccounts.filter((account) => account.name === name);
    const bank = namesakes.length > 1 && namesakes.find((account) => account.id === id)?.bank;
    return bank ? `${name} · ${bank}` : name;
  }
  return [
    { record: 'settings', date: exportedOn, currency: settings.baseCurrency, details: details(settings) },
    ...holdings.flatMap(
      ({ id, name, type, account, currency, quantity, value, baseValue, netWorthPart, entries, ...rest }) => [
        {
          record: 'holding',
          ...{ id, name, account, currency, quantity },
          date: exportedOn,
          kind: type.label,
          amount: value,
          base_amount: baseValue,
          net_worth_part: netWorthPart,
          details: details({ type: type.slug, ...rest }),
        },
        ...entries.map(({ sequence, occurredOn, kind, note, ...effect }) => ({
          record: 'entry',
          ...{ name, account, currency, note },
          id: String(sequence),
          date: occurredOn,
          kind: kind ?? (effect.stated ? 'VALUATION' : 'CORRECTION'),
          quantity: quantity === null ? null : (effect.delta ?? effect.opens?.quantity),
          amount: effect.amount ?? effect.stated?.value,
          details: details(effect),
        })),
      ],
    ),
    ...bankAccounts.map(({ id, name, bank, currency, balance, ...rest }) => ({
      record: 'bank_account',
      ...{ id, name, currency },
      date: balance?.readAt.slice(0, 10),
      account: bank,
      amount: balance?.amount,
      details: details(rest),
    })),
    ...transactions.map(({ id, bookingDate, status, account, amount, category, note, ...rest }) => ({
      record: 'transaction',
      ...{ id, note, ...amount.native },
      date: bookingDate,
      name: rest.merchant?.name ?? rest.counterpartyName,
      kind: status,
      account: accountName(account),
      base_amount: amount.base?.amount,
      category: category?.name,
      details: details(rest),
    })),
    ...categories.map(({ id, name, countsAs, ...rest }) => ({
      record: 'category',
      ...{ id, name },
      kind: countsAs,
      details: details(rest),
    })),
    ...rules.map(({ id, label, category }) => ({ record: 'rule', id, name: label, category: category.name })),
  ];
}

function cell(column: Column, value: string) {
  const isFigure = (FIGURES as readonly Column[]).includes(column);
  const text = isFigure ? value : withoutFormulas(value);
  return /[",;\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/** One table, whose first column says what each line is. */
export const recordAsCsv = (record: WholeRecord) =>
  [COLUMNS, ...linesOf(record).map((line) => COLUMNS.map((column) => cell(column, line[column] ?? '')))]
    .map((cells) => `${cells.join(',')}\r\n`)
    .join('');
