import type { ToolArguments } from '@orvelle/app-core/mcp-app/view.ts';
import { fieldsOf, textOf } from '@orvelle/utils/helpers/records.ts';
import { decimalOf, recordOf, recordsOf } from '../readers.ts';

/** What makes a further read cover the same period, accounts and workspace. */
const PERIOD_ARGUMENTS = ['granularity', 'anchor', 'from', 'to', 'accounts', 'workspace'];

export type SpendingTotals = NonNullable<ReturnType<typeof readSpending>>;
export type SpendingGroup = SpendingTotals['groups'][number];

export function readSpending(data: unknown) {
  const answer = fieldsOf(data);
  const [baseCurrency, totals] = [textOf(answer.baseCurrency), recordOf(answer.totals)];
  if (baseCurrency === null || !totals) return null;
  const period = fieldsOf(answer.period);
  return {
    baseCurrency,
    groupBy: textOf(answer.groupBy) ?? 'category',
    from: textOf(period.from),
    to: textOf(period.to),
    granularity: textOf(period.granularity),
    spent: decimalOf(totals.spent),
    income: decimalOf(totals.income),
    saved: decimalOf(totals.saved),
    previousSpent: decimalOf(totals.previousSpent),
    groups: recordsOf(answer.groups).flatMap((group) => {
      const [label, spent] = [textOf(group.label), decimalOf(group.spent)];
      return label !== null && spent ? { key: textOf(group.key) ?? label, label, spent } : [];
    }),
    hasData: answer.hasData !== false,
  };
}

/** "This month" is another one when the card is drawn again next month, and its groups would not add up. */
export function groupsBelongingTo(opening: SpendingTotals, data: unknown): SpendingGroup[] | null {
  const read = readSpending(data);
  const differs = (field: 'from' | 'to' | 'baseCurrency') =>
    opening[field] && read?.[field] && opening[field] !== read[field];
  return !read || differs('from') || differs('to') || differs('baseCurrency') ? null : read.groups;
}

export const periodArguments = (input: ToolArguments = {}) =>
  Object.fromEntries(
    PERIOD_ARGUMENTS.filter((name) => input[name] !== undefined).map((name) => [name, input[name]]),
  );

export const previousKey = (granularity: string | null) =>
  granularity === 'week' || granularity === 'month' || granularity === 'year' ? granularity : 'custom';
