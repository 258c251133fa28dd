import { utcDate } from '@orvelle/wealth/calendar.ts';
import { formatAxisDay } from '@orvelle/wealth/display.ts';
import { memoize } from '@orvelle/wealth/memoize.ts';
import {
  calendarUnit,
  customPeriod,
  holdsDay,
  periodBounds,
  periodFor,
  type SpendingGranularity,
  type SpendingPeriod,
} from '@orvelle/wealth/spending-period.ts';
import type {
  CalendarGranularity,
  DaySpan,
  PeriodQuery,
  SpendingOverview,
} from '@orvelle/wealth/wire/spending.ts';

const DAY_FIELDS = {
  dayAndYear: { day: 'numeric', month: 'short', year: 'numeric' },
  weekday: { weekday: 'short', day: 'numeric', month: 'short' },
  weekdayAndYear: { weekday: 'short', day: 'numeric', month: 'short', year: 'numeric' },
  month: { month: 'short' },
  monthAndYear: { month: 'short', year: 'numeric' },
  longMonth: { month: 'long', year: 'numeric' },
} as const;

type DayFields = keyof typeof DAY_FIELDS;

const dayFormat = memoize(
  (locale: string, fields: DayFields) =>
    new Intl.DateTimeFormat(locale, { ...DAY_FIELDS[fields], timeZone: 'UTC' }),
);

export const writeDay = (day: string, locale: string, fields: DayFields) =>
  dayFormat(locale, fields).format(utcDate(day));

export const yearOf = (day: string) => day.slice(0, 4);

export const defaultPeriod = (today: string) => periodFor('month', today);

export const storedGranularity = (raw: string | null): CalendarGranularity =>
  raw === 'week' || raw === 'year' ? raw : 'month';

/** Whether this is the last period to go to: the next one would begin after today. */
export const isLatestPeriod = (period: DaySpan, today: string) => period.to >= today;

/** Whether the period still runs, so that its figures are partial. */
export const isRunningPeriod = holdsDay;

export const samePeriod = (a: DaySpan, b: DaySpan) => a.from === b.from && a.to === b.to;

export function switchGranularity(
  { from, to }: SpendingPeriod,
  granularity: SpendingGranularity,
  today: string,
): SpendingPeriod {
  return granularity === 'custom' ? customPeriod(from, to) : periodFor(granularity, to > today ? today : to);
}

const wholeUnit = (period: DaySpan) =>
  (['year', 'month'] as const).find((unit) => samePeriod(period, periodBounds(unit, period.from))) ?? null;

/** The period to open instead of an empty one that lies after all that is on record; null to stay. */
export function latestDataPeriod(
  period: SpendingPeriod,
  { transactionCount, dataTo }: Pick<SpendingOverview, 'transactionCount' | 'dataTo'>,
): SpendingPeriod | null {
  if (transactionCount > 0 || !dataTo || dataTo >= period.from) return null;
  return periodFor(calendarUnit(period), dataTo);
}

const shortDay = (day: string, locale: string, withYear: boolean) =>
  withYear ? writeDay(day, locale, 'dayAndYear') : formatAxisDay(day, locale);

export function periodLabel(period: SpendingPeriod, locale: string): string {
  const { granularity, from, to } = period;
  const unit = granularity === 'custom' ? wholeUnit(period) : granularity;
  if (unit === 'year') return yearOf(from);
  if (unit === 'month') return writeDay(from, locale, 'longMonth');
  if (from === to) return shortDay(from, locale, true);
  return `${shortDay(from, locale, yearOf(from) !== yearOf(to))} – ${shortDay(to, locale, true)}`;
}

/** January carries its year, so that the axis says which one it has entered. */
export function bucketLabel({ from }: DaySpan, granularity: CalendarGranularity, locale: string): string {
  if (granularity === 'year') return yearOf(from);
  if (granularity === 'week') return shortDay(from, locale, false);
  return writeDay(from, locale, from.slice(5, 7) === '01' ? 'monthAndYear' : 'month');
}

export function periodQuery(
  { granularity, from, to }: SpendingPeriod,
  accountIds: readonly string[],
): PeriodQuery {
  const accounts = accountIds.length > 0 && { accounts: accountIds.join(',') };
  return granularity === 'custom'
    ? { granularity, from, to, ...accounts }
    : { granularity, anchor: from, ...accounts };
}
