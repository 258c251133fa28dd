import type { DecimalString } from '../decimal.ts';

interface CountryPrice {
  country: string;
  creditsPerAccountMonth: DecimalString;
}

/** The price per account and month that an empty state quotes: the reader's country's, else the cheapest. */
export function quotedAccountPrice(
  countries: readonly CountryPrice[],
  defaultCountry: string | null | undefined,
): DecimalString | null {
  const byPrice = (a: CountryPrice, b: CountryPrice) =>
    Number(a.creditsPerAccountMonth) - Number(b.creditsPerAccountMonth);
  const quoted =
    countries.find(({ country }) => country === defaultCountry) ?? countries.toSorted(byPrice)[0];
  return quoted?.creditsPerAccountMonth ?? null;
}

/**
 * Whether to leave out a price line. This is also true of a price that can't be read, so never word it as
 * "free".
 */
export function isFreeCredits(amount: DecimalString): boolean {
  const price = Number(amount);
  return !Number.isFinite(price) || price <= 0;
}
