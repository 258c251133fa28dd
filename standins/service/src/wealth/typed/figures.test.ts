import { expect, it } from 'vitest';
import { readMoney, readNumber, readPercent } from './figures.ts';

it.each([
  ['3.5k', 'EUR', '3500'],
  ['€1,200', 'EUR', '1200'],
  ['4,5', 'EUR', '4.5'],
  ['0,125', 'KWD', '0.125'],
  ['1.234,56 €', 'EUR', '1234.56'],
  ['1,234,567.89', 'USD', '1234567.89'],
  ['1.234.567', 'EUR', '1234567'],
  ['1\u00a0642\u00a0800 kr', 'SEK', '1642800'],
  ['900 kr', 'NOK', '900'],
  ["CHF 12'500.50", 'CHF', '12500.5'],
  ['12,34,567', 'INR', '1234567'],
  ['1.2 million euros', 'EUR', '1200000'],
  ['2 btc', 'BTC', '2'],
  ['-$40', 'CAD', '-40'],
  ['617.285', 'EUR', '617.28'],
  ['99999999999999999.99', 'USD', '99999999999999999.99'],
])('reads %s in %s as %s', (text, currency, expected) => {
  expect(readMoney(text, currency).toFixed()).toBe(expected);
});

it.each([
  '',
  'lots',
  ',',
  '1,2,3',
  '1.234.5',
  '1,234,56',
  '12 apples',
  '5kk',
  '--5',
  '1 2',
  '10-20',
  '1e400',
  '$5',
])('refuses "%s" as euros', (text) =>
  expect(() => readMoney(text, 'EUR')).toThrow(/could not read|too large|is in USD/),
);

it('takes a comma in a percentage for the decimal mark, and in a count for thousands', () => {
  expect(['0 %', '4,125', '4.56789%'].map((text) => readPercent(text).toFixed())).toEqual([
    '0',
    '4.125',
    '4.568',
  ]);
  expect(readNumber('4,125').toFixed()).toBe('4125');
  expect(() => readNumber('€5')).toThrow('could not read');
});
