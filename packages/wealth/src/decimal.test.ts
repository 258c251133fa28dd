import { describe, expect, it } from 'vitest';
import { DecimalParseError, dec, pct, roundForDisplay, sumDecimals, toDecimalString } from './decimal.ts';

describe('dec', () => {
  const long = `0.${'1234567890'.repeat(8)}1`;

  it.each([
    ['1.50', '1.5'],
    ['+3', '3'],
    ['12.', '12'],
    ['-.5', '-0.5'],
    ['-0', '0'],
    ['2.5E-4', '0.00025'],
    ['1e21', `1${'0'.repeat(21)}`],
    ['1e-1000', `0.${'0'.repeat(999)}1`],
    [0.1, '0.1'],
    [1e-7, '0.0000001'],
    [long, long],
  ])('reads %s and writes every digit of it', (input, text) => {
    expect(toDecimalString(dec(input))).toBe(text);
  });

  it.each([
    '',
    ' 1',
    '1\n',
    '1,000',
    '1_000',
    '1.2.3',
    '.',
    '-',
    'e5',
    '1e',
    'Infinity',
    '0x10',
    '٣',
    '1e1001',
    '1e999999999',
    '1e-99999999999999999999',
    Number.NaN,
    Number.NEGATIVE_INFINITY,
    null,
    true,
    {},
  ])('refuses %j rather than guess', (input) => {
    expect(() => dec(input as string)).toThrow(new DecimalParseError(input));
  });

  it('names what it refused', () => {
    expect(() => sumDecimals(['1', 'abc'])).toThrow('Not a decimal: abc');
  });
});

it('sums exactly', () => {
  expect(toDecimalString(sumDecimals([]))).toBe('0');
  expect(toDecimalString(sumDecimals(['0.1', 0.2]))).toBe('0.3');
  expect(toDecimalString(sumDecimals(['99999999999999999999', dec('1e-18')]))).toBe(
    '99999999999999999999.000000000000000001',
  );
});

it.each([
  ['2.5', 0, '2'],
  ['3.5', 0, '4'],
  ['0.125', 2, '0.12'],
  ['0.135', 2, '0.14'],
  ['0.12500000000000000001', 2, '0.13'],
  ['1', 2, '1.00'],
  ['-0.001', 2, '-0.00'],
  ['-0', 2, '0.00'],
])('rounds %s at %i places to %s', (value, places, text) => {
  expect(roundForDisplay(value, places)).toBe(text);
});

it('gives a percentage to 60 digits, and zero of nothing', () => {
  expect(toDecimalString(pct(2, 3))).toBe(`66.${'6'.repeat(57)}7`);
  expect(toDecimalString(pct(5, '0.00'))).toBe('0');
});
