import type { ToolArguments } from '@orvelle/app-core/mcp-app/view.ts';
import { fieldsOf, textOf } from '@orvelle/utils/helpers/records.ts';
import { localToday } from '@orvelle/wealth/calendar.ts';
import { holdsDay } from '@orvelle/wealth/spending-period.ts';
import { decimalOf, recordOf, recordsOf } from '../readers.ts';

const PERIOD_ARGUMENTS = ['granularity', 'anchor', 'from', 'to'];
const SCOPE_ARGUMENTS = ['accounts', 'workspace'];

export type SpendingTotals = NonNullable<ReturnType<typeof readSpending>>;
export type SpendingGroup = SpendingTotals['groups'][number];

export function readSpending(data: unknown) {
  const answer = fieldsOf(data);
  const [baseCurrency, totals] = [textOf(answer.baseCurrency), recordOf(answer.totals)];
  if (baseCurrency === null || !totals) return null;
  const period = fieldsOf(answer.period);
  const [from, to] = [textOf(period.from), textOf(period.to)];
  const [dataFrom, dataTo] = [textOf(answer.dataFrom), textOf(answer.dataTo)];
  return {
    baseCurrency,
    groupBy: textOf(answer.groupBy) ?? 'category',
    from,
    to,
    dataFrom,
    /** Whether the period lies before or after all transactions. Its totals of zero then mean nothing. */
    isOffRecord: Boolean((to && dataFrom && to < dataFrom) || (from && dataTo && from > dataTo)),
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

/** Null for groups of another period or currency, which would not add up to the card's totals. */
export function groupsBelongingTo(opening: SpendingTotals, data: unknown): SpendingGroup[] | null {
  const read = readSpending(data);
  const differs = (field: 'from' | 'to' | 'baseCurrency') =>
    opening[field] && read?.[field] && opening[field] !== read[field];
  return !read || differs('from') || differs('to') || differs('baseCurrency') ? null : read.groups;
}

/**
 * The arguments that make a further read cover the same period, accounts and workspace. The card's own days
 * come first: the call may have asked for "this month", which is another one when the card is drawn again
 * next month.
 */
export function sameSpending(input: ToolArguments = {}, { from, to }: SpendingTotals): ToolArguments {
  const carried = (names: string[]) =>
    Object.fromEntries(names.filter((name) => input[name] !== undefined).map((name) => [name, input[name]]));
  return { ...(from && to ? { from, to } : carried(PERIOD_ARGUMENTS)), ...carried(SCOPE_ARGUMENTS) };
}

/** Beside November, October is "last month" only as long as it is November. */
export function previousKey({ granularity, from, to }: SpendingTotals) {
  const isRunning = from !== null && to !== null && holdsDay({ from, to }, localToday());
  const isNamed = granularity === 'week' || granularity === 'month' || granularity === 'year';
  return isRunning && isNamed ? granularity : 'custom';
}
