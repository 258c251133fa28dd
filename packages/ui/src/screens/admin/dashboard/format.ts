import { currencyMinorUnits } from '@orvelle/utils/helpers/money.ts';
import { memoize } from '@orvelle/wealth/memoize.ts';

/** Never the reader's, so that two operators read one figure alike. */
export const FORMAT_LOCALE = 'en-US';

const formatOf = memoize((options: string) => new Intl.NumberFormat(FORMAT_LOCALE, JSON.parse(options)));

export const numberFormat = (options: Intl.NumberFormatOptions) => formatOf(JSON.stringify(options));

interface Signed {
  signed?: boolean;
}

const signOptions = (signed: boolean) => ({ signDisplay: signed ? 'exceptZero' : 'negative' }) as const;

export function renderAmount(
  value: number,
  currency: string,
  digits: { min: number; max: number },
  signed = false,
) {
  try {
    return numberFormat({
      style: 'currency',
      currency,
      minimumFractionDigits: digits.min,
      maximumFractionDigits: digits.max,
      ...signOptions(signed),
    }).format(value);
  } catch {
    // The code is not three letters.
    return `${signed && value > 0 ? '+' : ''}${currency} ${value.toFixed(digits.max)}`;
  }
}

/** What is less than the currency's smallest unit says so: real spend never reads as zero. */
export function formatCurrencyAmount(value: number, currency: string, { signed = false }: Signed = {}) {
  const units = currencyMinorUnits(currency);
  const digits = { min: units, max: units };
  const smallest = 1 / 10 ** units;
  if (value === 0 || !(Math.abs(value) < smallest)) return renderAmount(value, currency, digits, signed);
  const sign = value < 0 ? '-' : signed ? '+' : '';
  return `${sign}< ${renderAmount(smallest, currency, digits)}`;
}

/** The providers bill in dollars. */
export const formatCostAmount = (value: number, options?: Signed) =>
  formatCurrencyAmount(value, 'USD', options);

/** Without a currency: a credit is worth a dollar only at one rate. */
export function formatCreditsAmount(credits: number, options: Signed & { compact?: boolean } = {}) {
  const { signed = false, compact = false } = options;
  const maximumFractionDigits = compact && Math.abs(credits) >= 1 ? 2 : 6;
  return numberFormat({ maximumFractionDigits, ...signOptions(signed) }).format(credits);
}
