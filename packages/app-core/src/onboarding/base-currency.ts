import { CURRENCIES } from '@orvelle/wealth/currencies.ts';

const DEFAULT_BASE_CURRENCY = 'USD';

/** Only currencies that the rate feed knows. A country that pays in a neighbour's currency stands with it. */
const COUNTRIES_BY_CURRENCY = {
  EUR: 'AD AT BE BL CY DE EE ES FI FR GR HR IE IT LT LU LV MC ME MF MT NL PM PT RE SI SK SM VA XK YT',
  GBP: 'GB GG GI IM JE',
  CHF: 'CH LI',
  DKK: 'DK FO GL',
  NOK: 'NO SJ',
  BGN: 'BG',
  CZK: 'CZ',
  HUF: 'HU',
  PLN: 'PL',
  RON: 'RO',
  SEK: 'SE',
  TRY: 'TR',
  BRL: 'BR',
  CAD: 'CA',
  MXN: 'MX',
  USD: 'US',
  AUD: 'AU CC CX KI NR TV',
  NZD: 'CK NU NZ PN TK',
  CNY: 'CN',
  HKD: 'HK',
  IDR: 'ID',
  INR: 'IN',
  JPY: 'JP',
  KRW: 'KR',
  MYR: 'MY',
  PHP: 'PH',
  SGD: 'SG',
  THB: 'TH',
  VND: 'VN',
  AED: 'AE',
  BHD: 'BH',
  ILS: 'IL PS',
  KWD: 'KW',
  SAR: 'SA',
  ZAR: 'LS NA SZ ZA',
};

export const BASE_CURRENCY_BY_COUNTRY: ReadonlyMap<string, string> = new Map(
  Object.entries(COUNTRIES_BY_CURRENCY).flatMap(([currency, countries]) =>
    countries.split(' ').map((country) => [country, currency]),
  ),
);

export const baseCurrencyForCountry = (countryCode: string) =>
  BASE_CURRENCY_BY_COUNTRY.get(countryCode.toUpperCase()) ?? DEFAULT_BASE_CURRENCY;

/** Books are never kept in a crypto currency. */
export const baseCurrencyOptions = () =>
  CURRENCIES.filter(({ namespace }) => namespace === 'ISO4217').map(({ code, name }) => ({ code, name }));
