// How every wealth screen and tool widget writes a figure. Each is rounded once, on its exact value.
import { clamp } from '@orvelle/utils/helpers/clamp.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { wholeDays, wholeMonths } from '@orvelle/wealth/calendar.ts';
import { currencyDecimals, isInternalCurrency } from '@orvelle/wealth/currencies.ts';
import {
  type Dec,
  type DecimalInput,
  type DecimalString,
  dec,
  pct,
  roundForDisplay,
} from '@orvelle/wealth/decimal.ts';
import {
  formatCalendarDate,
  formatDecimalText,
  formatExactMoney,
  trimZeros,
} from '@orvelle/wealth/display.ts';
import { memoize } from '@orvelle/wealth/memoize.ts';
import { shareDecimals } from '@orvelle/wealth/share.ts';
import type { DatePrecision, PositionUnit } from '@orvelle/wealth/vocab/record.ts';
import { currencyPrefix } from './currency-prefix.ts';
import { hasListFormat, hasRelativeTimeFormat } from './intl-support.ts';
import { MAX_QUANTITY_DECIMALS, PERCENT_UNIT, quantityFormat } from './quantity-wording.ts';

type Absent = null | undefined;

export interface MoneyFormatOptions {
  locale: string;
  /** The word for an absent value, which is never written as zero. */
  dash: string;
}

export interface QuantityFormatOptions extends MoneyFormatOptions {
  /** The instrument's symbol, written in place of the unit's label. */
  symbol?: string | null;
  /** Writes "+" before a quantity above zero. */
  signed?: boolean;
}

export interface UnitLabels {
  one: Partial<Record<PositionUnit, string>>;
  other: Partial<Record<PositionUnit, string>>;
}

export interface ChangeFigure {
  text: string;
  tone: 'positive' | 'negative' | 'neutral';
  /** Whether the text is an amount of money rather than a percentage of the start. */
  absolute: boolean;
}

const COMPACT_UNITS = [
  { suffix: 'B', divisor: dec(1_000_000_000) },
  { suffix: 'M', divisor: dec(1_000_000) },
  { suffix: 'k', divisor: dec(1_000) },
];

/** How many decimals of a rate the service keeps. */
const RATE_DECIMALS = 3;

// By default these rules look at three decimals only, and would write 1.0001 as "1.0001 share".
const pluralRules = memoize(
  (locale: string) => new Intl.PluralRules(locale, { maximumFractionDigits: MAX_QUANTITY_DECIMALS }),
);

const percentFormat = memoize(
  (locale: string, minimumFractionDigits: number, maximumFractionDigits: number) =>
    new Intl.NumberFormat(locale, { style: 'percent', minimumFractionDigits, maximumFractionDigits }),
);

const relativeFormat = memoize((locale: string) => new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }));

const listFormat = memoize(
  (locale: string) => new Intl.ListFormat(locale, { style: 'long', type: 'conjunction' }),
);

export function formatMoney(
  amount: DecimalInput | Absent,
  currency: string,
  options: MoneyFormatOptions,
): string {
  return amount == null ? options.dash : formatExactMoney(amount, currency, options.locale);
}

/** A gain or a movement: "+€1,200.00". */
export function formatSignedMoney(
  amount: DecimalInput,
  currency: string,
  options: MoneyFormatOptions,
): string {
  return (dec(amount).gt(0) ? '+' : '') + formatMoney(amount, currency, options);
}

/** A written figure cut around its decimals: "€934,530", ".87" and whatever follows them. */
export function splitAtDecimals(text: string, locale: string) {
  const mark = quantityFormat(locale)
    .format(0.5)
    .replace(/\p{Nd}/gu, '');
  const found = new RegExp(`(?<=\\p{Nd})[${mark}]\\p{Nd}+`, 'u').exec(text);
  if (!found) return { whole: text, decimals: '', rest: '' };
  const [decimals] = found;
  return { whole: text.slice(0, found.index), decimals, rest: text.slice(found.index + decimals.length) };
}

/**
 * The decimals of an amount that isn't shortened. Money shows none, but a coin keeps its first digits: what
 * would read "0 BTC" may be a year's pay.
 */
function unscaledDecimals(value: Dec, code: string, places: number): number {
  if (!isInternalCurrency(code)) return 0;
  return clamp(places + 1 - value.e, 0, currencyDecimals(code));
}

function compactMoney(
  amount: DecimalInput,
  code: string,
  { locale }: MoneyFormatOptions,
  floor: number,
  places = 1,
): string {
  const value = dec(amount);
  const magnitude = value.abs();
  const unit = magnitude.gte(floor) && COMPACT_UNITS.find(({ divisor }) => magnitude.gte(divisor));
  if (!unit) return formatExactMoney(value, code, locale, unscaledDecimals(value, code, places));
  const figure = trimZeros(roundForDisplay(magnitude.div(unit.divisor), places));
  const { text, space } = currencyPrefix(code, locale);
  return `${value.lt(0) ? '-' : ''}${text}${space ? ' ' : ''}${figure}${unit.suffix}`;
}

/** Writes smaller amounts whole, as "$9,500", and larger ones as "$385k" or "€1.2M". */
export function formatCompactMoney(
  amount: DecimalInput | Absent,
  currency: string,
  options: MoneyFormatOptions,
  places = 1,
): string {
  return amount == null ? options.dash : compactMoney(amount, currency, options, 10_000, places);
}

export function toneOf(change: DecimalInput): ChangeFigure['tone'] {
  const value = dec(change);
  if (value.isZero()) return 'neutral';
  return value.gt(0) ? 'positive' : 'negative';
}

/**
 * A percentage of the start, or an amount where the start is nothing or a debt. Null if there is nothing to
 * compare.
 */
export function formatChange(
  { start, delta, currency }: { start?: DecimalInput | null; delta?: DecimalInput | null; currency: string },
  options: MoneyFormatOptions,
): ChangeFigure | null {
  if (delta == null) return null;
  const change = dec(delta);
  const absolute = start == null || dec(start).lte(0);
  const text = absolute
    ? compactMoney(change, currency, options, 1_000)
    : formatPercent(pct(change, start), options);
  return { text: change.gt(0) ? `+${text}` : text, tone: toneOf(change), absolute };
}

function isSingular(quantity: string, locale: string): boolean {
  const count = Math.abs(Number(quantity));
  try {
    return pluralRules(locale).select(count) === 'one';
  } catch {
    return count === 1;
  }
}

/** A position or a ledger delta: "2.5 shares", "50%", or money when the unit is a currency. */
export function formatQuantity(
  quantity: DecimalInput,
  unit: PositionUnit,
  currency: string,
  unitLabels: UnitLabels,
  options: QuantityFormatOptions,
): string {
  if (unit === 'CUR') return formatMoney(quantity, currency, options);
  const rounded = roundForDisplay(quantity, MAX_QUANTITY_DECIMALS);
  const sign = options.signed && dec(rounded).gt(0) ? '+' : '';
  const figure = sign + formatDecimalText(quantityFormat(options.locale), rounded);
  if (unit === PERCENT_UNIT) return `${figure}%`;
  const labels = isSingular(rounded, options.locale) ? unitLabels.one : unitLabels.other;
  return `${figure} ${options.symbol || labels[unit] || unitLabels.other[unit] || unit}`;
}

function percentText(value: DecimalInput, locale: string, minPlaces: number, maxPlaces: number): string {
  // A percent formatter multiplies by 100. The exponent divides by 100 again, without touching a digit.
  return formatDecimalText(
    percentFormat(locale, minPlaces, maxPlaces),
    `${roundForDisplay(value, maxPlaces)}e-2`,
  );
}

/** Writes "12.5" as "12.5%", always with all its decimal places. */
export function formatPercent(
  value: DecimalInput,
  { locale, maximumFractionDigits: places = 1 }: { locale: string; maximumFractionDigits?: number },
): string {
  return percentText(value, locale, places, places);
}

export const formatSharePercent = (sharePercent: DecimalString, locale: string) =>
  formatPercent(sharePercent, { locale, maximumFractionDigits: shareDecimals(sharePercent) });

/** A rate as the service stored it, so that the reader sees how what they typed was understood. */
export function formatRatePercent(value: DecimalInput, locale: string): string {
  return percentText(value, locale, 0, RATE_DECIMALS);
}

/** The percentage that a write to a holding stored, read from its answer. */
export function storedRateOf(body: unknown): DecimalString | null {
  if (!isRecord(body) || !isRecord(body.understood) || !isRecord(body.understood.rate)) return null;
  const { percent } = body.understood.rate;
  return typeof percent === 'string' ? percent : null;
}

export function formatDated(
  date: string | Absent,
  precision: DatePrecision,
  { locale, unknownLabel }: { locale: string; unknownLabel: string },
): string {
  return (date && formatCalendarDate(date, precision, locale)) || unknownLabel;
}

function formatDay(date: string | Absent, { locale, dash }: MoneyFormatOptions): string {
  return formatDated(date, 'DAY', { locale, unknownLabel: dash });
}

/** "yesterday", "7 months ago", "next year". */
export function formatRelative(date: string | Absent, today: string, options: MoneyFormatOptions): string {
  if (!date || !hasRelativeTimeFormat()) return formatDay(date, options);
  const phrases = relativeFormat(options.locale);
  const daysAgo = wholeDays(date, today);
  if (Math.abs(daysAgo) < 30) return phrases.format(-daysAgo, 'day');
  const monthsAgo = daysAgo > 0 ? wholeMonths(date, today) : -wholeMonths(today, date);
  if (Math.abs(monthsAgo) < 12) return phrases.format(-monthsAgo, 'month');
  return phrases.format(-Math.trunc(monthsAgo / 12), 'year');
}

/** A phrase near today; further off the day itself, since "last month" is too vague to act on. */
export function formatRecentOrDay(
  date: string | Absent,
  today: string,
  options: MoneyFormatOptions,
  withinDays: number,
): string {
  const isRecent = date && Math.abs(wholeDays(date, today)) <= withinDays;
  return isRecent ? formatRelative(date, today, options) : formatDay(date, options);
}

/** Writes "EUR and RON". An engine that can't join lists gets commas, which read well in every language. */
export function formatList(items: readonly string[], locale: string): string {
  return hasListFormat() ? listFormat(locale).format(items) : items.join(', ');
}
