// A day is a "YYYY-MM-DD" text without time or zone. Such texts sort in date order.

export const DAY_MS = 86_400_000;

/** Whether the text has the form of a day. The calendar may still lack it, as it lacks "2026-02-30". */
export const isDayText = (text: string) => /^\d{4}-\d\d-\d\d$/.test(text);

/** The day on the calendar of the person at this device. The service's own day may be another one. */
export function localToday(now = new Date()): string {
  return toIso(now.getFullYear(), now.getMonth() + 1, now.getDate());
}

export function dateParts(date: string): { year: number; month: number; day: number } {
  return { year: Number(date.slice(0, 4)), month: Number(date.slice(5, 7)), day: Number(date.slice(8, 10)) };
}

function utcMidnight(year: number, month: number, day: number): Date {
  // `Date.UTC` would read the years 0 to 99 as 1900 to 1999.
  return new Date(new Date(0).setUTCFullYear(year, month - 1, day));
}

/** Midnight UTC of the day: formatted in UTC, it is that day in every reader's zone. */
export function utcDate(date: string): Date {
  const { year, month, day } = dateParts(date);
  return utcMidnight(year, month, day);
}

export function toIso(year: number, month: number, day: number): string {
  const padded = (value: number, digits: number) => String(value).padStart(digits, '0');
  return `${padded(year, 4)}-${padded(month, 2)}-${padded(day, 2)}`;
}

export const daysInMonth = (year: number, month: number): number =>
  utcMidnight(year, month + 1, 0).getUTCDate();

export function addDays(date: string, days: number): string {
  return new Date(utcDate(date).getTime() + days * DAY_MS).toISOString().slice(0, 10);
}

/** Moves a day by whole months. A day that the target month lacks becomes its last day. */
export function addMonths(date: string, months: number): string {
  const { year, month, day } = dateParts(date);
  const monthsFromYearZero = year * 12 + (month - 1) + months;
  const targetYear = Math.floor(monthsFromYearZero / 12);
  const targetMonth = monthsFromYearZero - targetYear * 12 + 1;
  return toIso(targetYear, targetMonth, Math.min(day, daysInMonth(targetYear, targetMonth)));
}

/** The days from one day to another: more than zero when `to` is the later one. */
export function wholeDays(from: string, to: string): number {
  return Math.round((utcDate(to).getTime() - utcDate(from).getTime()) / DAY_MS);
}

/** The whole months from one day to another. `from` may not be the later one. */
export function wholeMonths(from: string, to: string): number {
  const start = dateParts(from);
  const end = dateParts(to);
  return (end.year - start.year) * 12 + (end.month - start.month) - (end.day < start.day ? 1 : 0);
}
