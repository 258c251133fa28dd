import { addDays } from '@orvelle/wealth/calendar.ts';
import { type Dec, sumDecimals } from '@orvelle/wealth/decimal.ts';
import { paymentName } from '@orvelle/wealth/payment-name.ts';
import {
  calendarUnit,
  holdsDay,
  periodBounds,
  type SpendingPeriod,
  stepPeriod,
} from '@orvelle/wealth/spending-period.ts';
import type { CalendarGranularity, DaySpan, SpendingOverview } from '@orvelle/wealth/wire/spending.ts';
import { earlierOf } from '../wealth/ledger/days.ts';
import { figure } from '../wealth/ledger/money.ts';
import { type Row, type Statement, transactionOf } from './spending.ts';

const BUCKETS = 12;
const TOP_ROWS = 5;

type Counted = Row & { base: Dec };

export interface Group {
  id: string | null;
  name: string;
}

/** No ids means all accounts. */
export const inAccounts = (rows: Row[], ids: string[]) =>
  ids.length === 0 ? rows : rows.filter(({ accountId }) => ids.includes(accountId));

export const inSpan = <Dated extends Row>(rows: Dated[], span: DaySpan) =>
  rows.filter(({ day }) => holdsDay(span, day));

const counted = (rows: Row[]) => rows.filter((row): row is Counted => !row.ownMove && row.base !== null);

/** Whether money went out, by the bank's sign: a few cents can round to nothing in the base currency. */
export const wentOut = ({ amount }: Row) => amount.startsWith('-');

const outflows = (rows: Row[]) => counted(rows).filter(wentOut);

const sizeOf = (rows: Counted[]) => sumDecimals(rows.map(({ base }) => base)).abs();

export const UNFILED: Group = { id: null, name: 'Uncategorized' };

export const payeeOf = (row: Row): Group => row.merchant ?? { id: null, name: paymentName(row) };

/** A group without an id goes by its name. */
export const keyOf = ({ id, name }: Group) => id ?? name;

/** Money out of each group, largest first. */
export function spentBy(rows: Row[], groupOf: (row: Row) => Group) {
  const groups = Map.groupBy(outflows(rows), (row) => keyOf(groupOf(row)));
  return [...groups.values()]
    .map((members) => ({ group: groupOf(members[0]!), spent: sizeOf(members), members }))
    .sort((a, b) => b.spent.comparedTo(a.spent));
}

/**
 * Whole weeks, months or years, oldest first, of which the last holds the day `last`. Earlier ones are added
 * for as long as `wantsMore`.
 */
function unitsUntil(unit: CalendarGranularity, last: string, wantsMore: (spans: DaySpan[]) => boolean) {
  const spans = [periodBounds(unit, last)];
  while (wantsMore(spans)) spans.unshift(periodBounds(unit, addDays(spans[0]!.from, -1)));
  return spans;
}

/**
 * The spans of the chart's bars. They end today for as long as the shown period is among them, so that the
 * bars stand still when one of them is pressed. A period may reach into the future, and the bars never do.
 */
function bucketSpans(period: SpendingPeriod, today: string, dataFrom: string | null) {
  const unit = calendarUnit(period);
  if (unit === 'year') {
    const first = earlierOf(dataFrom ?? today, period.from);
    return unitsUntil(unit, today, (spans) => spans[0]!.from > first);
  }
  const endingAt = (day: string) => unitsUntil(unit, day, (spans) => spans.length < BUCKETS);
  const latest = endingAt(today);
  return latest[0]!.from <= period.from ? latest : endingAt(period.to);
}

export function spendingOverviewOf(
  statement: Statement,
  { period, accountIds, today }: { period: SpendingPeriod; accountIds: string[]; today: string },
): SpendingOverview {
  const { baseCurrency, rows: all, accounts } = statement;
  const chosen = inAccounts(all, accountIds);
  const everOut = outflows(chosen);
  const outIn = (span: DaySpan) => sizeOf(inSpan(everOut, span));
  const rows = inSpan(chosen, period);
  const moneyOut = outIn(period);
  const moneyIn = sizeOf(counted(rows).filter((row) => !wentOut(row)));
  const unconverted = rows.filter(({ ownMove, base }) => !ownMove && !base);
  const { from, to } = stepPeriod(period, -1);
  // One account's months are compared from its own first transaction on, not from another's.
  const dataFrom = chosen.at(-1)?.day ?? null;

  return {
    baseCurrency,
    hasData: all.length > 0,
    transactionCount: rows.length,
    dataFrom,
    dataTo: chosen[0]?.day ?? null,
    moneyOut: figure(moneyOut),
    moneyIn: figure(moneyIn),
    net: figure(moneyIn.minus(moneyOut)),
    previousPeriod: { from, to },
    previousMoneyOut: figure(outIn({ from, to })),
    unconvertedCount: unconverted.length,
    unconvertedCurrencies: [...new Set(unconverted.map(({ currency }) => currency))].sort(),
    series: {
      granularity: calendarUnit(period),
      buckets: bucketSpans(period, today, dataFrom).map((span) => ({
        period: span,
        moneyOut: figure(outIn(span)),
      })),
    },
    topMerchants: spentBy(rows, payeeOf)
      .slice(0, TOP_ROWS)
      .map(({ group, spent, members }) => ({
        merchant: group,
        amount: figure(spent),
        transactionCount: members.length,
      })),
    biggestPayments: outflows(rows)
      .sort((a, b) => a.base.comparedTo(b.base))
      .slice(0, TOP_ROWS)
      .map((row) => transactionOf(statement, row)),
    accounts,
  };
}
