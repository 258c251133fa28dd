import { wholeDays } from '@orvelle/wealth/calendar.ts';
import { type Dec, dec } from '@orvelle/wealth/decimal.ts';

/** An invented price in US dollars. */
export interface Curve {
  /** What it stands near on `ANCHOR_DAY`. */
  level: number;
  /** Per cent a year. */
  trend: number;
  /** How far it strays from the trend, in per cent. */
  swing: number;
}

const ANCHOR_DAY = '2027-01-01';
const MAX_TREND_YEARS = 10;
const WAVES = [
  { days: 120, weight: 0.55 },
  { days: 23, weight: 0.3 },
  { days: 4, weight: 0.1 },
  { days: 1, weight: 0.05 },
];

/** The same for the same name and day. Floats only invent the price: it is exact from here on. */
export function priceOnCurve(name: string, { level, trend, swing }: Curve, day: string): Dec {
  const days = wholeDays(ANCHOR_DAY, day);
  const years = Math.max(-MAX_TREND_YEARS, Math.min(MAX_TREND_YEARS, days / 365));
  const stray = WAVES.reduce((sum, wave) => sum + wave.weight * drift(name + wave.days, days / wave.days), 0);
  return dec((level * (1 + trend / 100) ** years * (1 + (swing / 100) * stray)).toPrecision(6));
}

/** Glides from one whole position's scatter to the next. */
function drift(name: string, position: number) {
  const whole = Math.floor(position);
  const along = position - whole;
  return scatter(name, whole) * (1 - along) + scatter(name, whole + 1) * along;
}

/** A number from -1 to 1 that looks random and never changes. */
export function scatter(name: string, position: number): number {
  let hash = position;
  for (const letter of name) {
    hash = Math.imul(hash ^ letter.charCodeAt(0), 0x9e3779b1);
    hash ^= hash >>> 15;
  }
  return Math.imul(hash, 0x85ebca6b) / 2 ** 31;
}
