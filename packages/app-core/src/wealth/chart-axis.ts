// These are coordinates of a chart and not amounts, so floating-point numbers are right here.
import { wholeMonths } from '@orvelle/wealth/calendar.ts';
import { dec, roundForDisplay } from '@orvelle/wealth/decimal.ts';
import { formatAxisDay, formatCalendarDate } from '@orvelle/wealth/display.ts';
import { formatCompactMoney, formatMoney, formatPercent, type MoneyFormatOptions } from './format.ts';

/**
 * Hand a chart both the domain and the ticks. Given only how many ticks to draw, the library places them at
 * odd values, and their rounded labels name others.
 */
export interface AxisPlan {
  domain: [low: number, high: number];
  ticks: number[];
  step: number;
}

/** Where an indexed curve starts. */
export const INDEX_BASE = 100;

const STEP_MULTIPLES = [1, 2, 5];
const MAGNITUDE_SPAN = 6;
/** More labels than this crowd the plot. */
const MAX_TICKS = 5;
/** The share of the value range left free above and below the line. */
const PADDING_SHARE = 0.08;
/** The digits that a tick keeps, so that three steps of 0.1 never read 0.30000000000000004. */
const TICK_PRECISION = 12;
/** Tolerance for the rounding errors of floating-point numbers. */
const EPSILON = 1e-9;
const MAX_TICK_DECIMALS = 4;

const tidy = (value: number) => Number(value.toPrecision(TICK_PRECISION));

function paddedWindow(values: readonly number[], origin: number): [low: number, high: number] {
  const finite = values.filter(Number.isFinite);
  const plotted = finite.length > 0 ? finite : [origin, origin + 1];
  const lowest = plotted.reduce((a, b) => Math.min(a, b));
  const highest = plotted.reduce((a, b) => Math.max(a, b));
  // A flat line gets a margin too, so that it never lies on an edge.
  const margin = (highest - lowest || Math.abs(highest)) * PADDING_SHARE || 1;
  return [lowest - margin, highest + margin];
}

/** The round steps to try, the smallest first. */
function candidateSteps(width: number): number[] {
  const smallestExponent = Math.floor(Math.log10(width)) - 2;
  const magnitudes = Array.from(
    { length: MAGNITUDE_SPAN + 1 },
    (_, index) => 10 ** (smallestExponent + index),
  );
  return magnitudes.flatMap((magnitude) => STEP_MULTIPLES.map((multiple) => tidy(multiple * magnitude)));
}

/** The finest round ticks, counted from `origin`, that cover the values without crowding. */
export function niceAxis(values: readonly number[], { origin = 0 }: { origin?: number } = {}): AxisPlan {
  const [low, high] = paddedWindow(values, origin);
  for (const step of candidateSteps(high - low)) {
    const first = Math.floor((low - origin) / step + EPSILON);
    const last = Math.ceil((high - origin) / step - EPSILON);
    const count = last - first + 1;
    if (count <= MAX_TICKS) {
      const tick = (index: number) => tidy(origin + index * step);
      const ticks = Array.from({ length: count }, (_, index) => tick(first + index));
      return { domain: [tick(first), tick(last)], ticks, step };
    }
  }
  return { domain: [low, high], ticks: [low, high], step: high - low };
}

function fromZero({ domain: [low, high], ticks, step }: AxisPlan, ceiling = Infinity): AxisPlan {
  const [bottom, top] = [Math.max(low, 0), Math.min(high, ceiling)];
  return { domain: [bottom, top], ticks: ticks.filter((tick) => tick >= bottom && tick <= top), step };
}

/** The axis of amounts. It goes below zero only where an amount does: room there would read as a debt. */
export function moneyAxis(amounts: readonly number[]): AxisPlan {
  const plan = niceAxis(amounts);
  return amounts.some((amount) => amount < 0) ? plan : fromZero(plan);
}

/** The axis of bars starts at zero, since only then does a bar's length mean something. */
export const barAxis = (bars: readonly { value: number }[], ceiling?: number): AxisPlan =>
  fromZero(niceAxis([0, ...bars.map(({ value }) => value)]), ceiling);

/** The decimal places that a label needs to tell one tick from the next. */
export function tickDecimals(step: number): number {
  if (!Number.isFinite(step) || step <= 0) return 0;
  return Math.min(MAX_TICK_DECIMALS, Math.max(0, Math.ceil(-Math.log10(step) - EPSILON)));
}

/** A tick of a curve indexed to 100: "-5%", "0%", "+0.5%". */
export function formatIndexTick(index: number, { locale, step }: { locale: string; step: number }): string {
  const places = tickDecimals(step);
  const change = dec(roundForDisplay(index - INDEX_BASE, places));
  const text = formatPercent(change, { locale, maximumFractionDigits: places });
  return change.gt(0) ? `+${text}` : text;
}

/**
 * Writes the ticks of a money axis in compact form. Where a large amount hardly moves, one decimal would
 * give every tick the same label ("€1.2M"): then it takes as many as tell them apart.
 */
export function moneyTickFormat({ ticks }: AxisPlan, currency: string, options: MoneyFormatOptions) {
  for (let places = 1; places <= MAX_TICK_DECIMALS; places++) {
    const format = (tick: number) => formatCompactMoney(tick, currency, options, places);
    if (new Set(ticks.map(format)).size === ticks.length) return format;
  }
  return (tick: number) => formatMoney(tick, currency, options);
}

/**
 * Up to `count` indexes of `length` points, evenly spread, with the first and the last among them. Where there are only
 * a few points more, all are taken, since a month left out of seven may be that of the tallest bar.
 */
export function evenTicks(length: number, count: number): number[] {
  if (length <= 1.5 * count) return Array.from({ length }, (_, index) => index);
  return Array.from({ length: count }, (_, tick) => Math.round((tick * (length - 1)) / (count - 1)));
}

/**
 * The days that a date axis names, with their labels: "Sep 4". Over more than a year these read "Sep 2024",
 * since "Dec 28" could stand there once for each year. The points are given with the oldest first.
 */
export function dayLabels(
  points: readonly { date: string }[],
  count: number,
  locale: string,
): ReadonlyMap<string, string> {
  const days = evenTicks(points.length, count).map((index) => points[index]!.date);
  if (wholeMonths(days[0]!, days.at(-1)!) <= 12)
    return new Map(days.map((day) => [day, formatAxisDay(day, locale)]));
  // Of two days in one month, only the later is named.
  const months = new Map(days.map((day) => [formatCalendarDate(day, 'MONTH', locale)!, day]));
  return new Map([...months].map(([label, day]) => [day, label]));
}
