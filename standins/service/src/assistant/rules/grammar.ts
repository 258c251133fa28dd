// Patterns only find where a figure or a date stands. Reading it is left to the ledger.
import { CURRENCIES } from '@orvelle/wealth/currencies.ts';

const anyOf = (texts: string[]) =>
  `(?:${texts
    .toSorted((a, b) => b.length - a.length)
    .map((text) => text.replace(/[$.()]/g, '\\$&'))
    .join('|')})`;

const marksOf = ({ code, symbols, words }: (typeof CURRENCIES)[number]) => [
  code.toLowerCase(),
  ...symbols,
  ...words,
];

const MARK = anyOf(CURRENCIES.flatMap(marksOf));
const MONTH =
  '(?:jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|june?|july?|aug(?:ust)?|sep(?:t|tember)?|oct(?:ober)?|(?:nov|dec)(?:ember)?)';
const DAY = String.raw`\d\d?(?:st|nd|rd|th)?`;
const DATES = [
  'today|yesterday|last (?:week|month|year)',
  String.raw`\d{1,3} (?:day|week|month|year)s? ago`,
  String.raw`\d{4}-\d\d(?:-\d\d)?|\d\d?\.\d\d?\.\d{4}|(?<= in )\d{4}`,
  String.raw`(?:${DAY} )?${MONTH}(?: ${DAY})?(?:,? \d{4})?`,
].join('|');

const NUMBER = String.raw`\d(?:[\d.,']*\d)?(?: \d{3}(?!\d))*(?:[.,]\d+)?`;
const MONEY = `-?(?:${MARK} ?)?-?${NUMBER}(?: ?(?:k|m|bn|thousand|million|billion))?(?: ?${MARK})?`;

export const AMOUNT = `(?<amount>${MONEY})`;
export const QUANTITY = `(?<quantity>${NUMBER})`;
export const PRICE = `(?: (?:for|at) (?:(?<unitPrice>${MONEY}) (?:each|apiece|(?:a|per) (?:share|unit))|${AMOUNT}))?`;
export const WHEN = `(?:,? (?:on |in |as of )?(?<date>${DATES}))?`;
export const named = (group: string) => `(?:my |our |the )?(?<${group}>.+?)`;
export const NAME = named('name');
/** Nothing checks it against the books, so it may not hide a second thing or figure: "a flat with a loan of 9k". */
export const NEW_NAME = '(?<name>(?:(?! (?:and|or|but|with|worth|for) ).)+?)';
export const I = "(?:(?:i|we)(?: have|'ve)?(?: just)? )?";

/** A statement. With a question mark it matches nothing: "I sold my car for 500?" is no order to record it. */
export const statement = (source: string) => new RegExp(`^(?:please )?(?:${source})(?<!\\?)$`, 'i');

export const question = (source: string) => new RegExp(`^(?:please )?(?:${source})\\??$`, 'i');

/** The currency that a typed amount names, if it names one. */
export function currencyIn(amount: string | undefined) {
  const mark = amount
    ?.toLowerCase()
    .replace(/-|\d(?:[\d.,' ]*\d)?(?: ?(?:k|m|bn|thousand|million|billion)\b)?/g, '')
    .trim();
  return mark ? CURRENCIES.find((currency) => marksOf(currency).includes(mark))?.code : undefined;
}
