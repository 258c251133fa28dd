import { readInstant } from '@orvelle/utils/helpers/dates.ts';
import { currencyMinorUnits } from '@orvelle/utils/helpers/money.ts';
import { capitalized } from '@orvelle/utils/helpers/text.ts';
import { memoize } from '@orvelle/wealth/memoize.ts';

/** Figures never follow the reader's locale, so that two operators read one figure alike. */
const FORMAT_LOCALE = 'en-US';

const formatOf = memoize((options: string) => new Intl.NumberFormat(FORMAT_LOCALE, JSON.parse(options)));

const numberFormat = (options: Intl.NumberFormatOptions) => formatOf(JSON.stringify(options));

interface Signed {
  signed?: boolean;
}

const signOptions = (signed: boolean) => ({ signDisplay: signed ? 'exceptZero' : 'negative' }) as const;

function renderAmount(value: number, currency: string, digits: { min: number; max: number }, signed = false) {
  try {
    return numberFormat({
      style: 'currency',
      currency,
      minimumFractionDigits: digits.min,
      maximumFractionDigits: digits.max,
      ...signOptions(signed),
    }).format(value);
  } catch {
    // `Intl` throws when a currency code has not got three letters.
    return `${signed && value > 0 ? '+' : ''}${currency} ${value.toFixed(digits.max)}`;
  }
}

/** Less than the currency's smallest unit is written "< $0.01", so that real spend never reads as zero. */
export function formatCurrencyAmount(value: number, currency: string, { signed = false }: Signed = {}) {
  const units = currencyMinorUnits(currency);
  const digits = { min: units, max: units };
  const smallest = 1 / 10 ** units;
  if (value === 0 || !(Math.abs(value) < smallest)) return renderAmount(value, currency, digits, signed);
  const sign = value < 0 ? '-' : signed ? '+' : '';
  return `${sign}< ${renderAmount(smallest, currency, digits)}`;
}

/** Costs are in dollars, because that is what the providers bill in. */
export const formatCostAmount = (value: number, options?: Signed) =>
  formatCurrencyAmount(value, 'USD', options);

/** Credits have no currency sign, because a credit is worth a dollar only at one rate. */
export function formatCreditsAmount(credits: number, options: Signed & { compact?: boolean } = {}) {
  const { signed = false, compact = false } = options;
  const maximumFractionDigits = compact && Math.abs(credits) >= 1 ? 2 : 6;
  return numberFormat({ maximumFractionDigits, ...signOptions(signed) }).format(credits);
}

/** Only the labels of an axis may go below the currency's smallest unit, as in "$0.002". */
export function formatAxisTick(value: number, currency: string) {
  const size = Math.abs(value);
  const max = size === 0 || size >= 1 ? 0 : size >= 0.01 ? 2 : Math.min(6, Math.ceil(-Math.log10(size)) + 1);
  return renderAmount(value, currency, { min: 0, max });
}

export const formatCount = (value: number, { signed = false }: Signed = {}) =>
  numberFormat({ maximumFractionDigits: 0, ...signOptions(signed) }).format(value);

export const formatWholePercent = (percent: number) => `${formatCount(percent)}%`;

export const formatSignedPercent = (ratio: number) =>
  numberFormat({
    style: 'percent',
    minimumFractionDigits: 1,
    maximumFractionDigits: 1,
    ...signOptions(true),
  }).format(ratio);

const dateFormatOf = memoize(
  (options: string) => new Intl.DateTimeFormat(FORMAT_LOCALE, JSON.parse(options)),
);

const dateFormat = (options: Intl.DateTimeFormatOptions) => dateFormatOf(JSON.stringify(options));

/** Writes a date in UTC. In local time, people west of Greenwich would see the day before. */
function renderUtcDate(value: string, parts: Intl.DateTimeFormatOptions) {
  const instant = readInstant(value);
  return instant ? dateFormat({ ...parts, timeZone: 'UTC' }).format(instant) : value;
}

export const formatUtcDate = (value: string) =>
  renderUtcDate(value, { month: 'short', day: 'numeric', year: 'numeric' });

export const formatBucketLabel = (key: string, granularity: string) =>
  renderUtcDate(key, { month: 'short', [granularity === 'month' ? 'year' : 'day']: 'numeric' });

/** These labels are not in the catalogue. Tags come with the data, and a new one must get a name too. */
const SHIPPED_FEATURE_LABELS = new Map([
  ['ai.chat', 'Chat'],
  ['ai.title', 'Chat titles'],
  ['ai.automation', 'Automations'],
  ['ai.summarize', 'Chat summaries'],
  ['ai.mcp', 'MCP tools'],
]);

function prettifyFeature(feature: string) {
  const words = feature.replace(/[._\s-]+/g, ' ').trim();
  return words ? capitalized(words) : feature;
}

export const featureLabel = (feature: string | null | undefined, untaggedLabel: string) =>
  feature?.trim() ? (SHIPPED_FEATURE_LABELS.get(feature) ?? prettifyFeature(feature)) : untaggedLabel;
