import { expect, it } from 'vitest';
import { DecimalParseError } from './decimal.ts';
import { holdsWholeShare, shareDecimals, yoursOf } from './share.ts';

it.each([
  ['100.00', true, 0],
  ['150', true, 0],
  ['99.995', false, 2],
  ['25.10', false, 2],
  ['25.00', false, 0],
])('a share of %s is whole: %s, and has %i decimals', (share, isWhole, decimals) => {
  expect([holdsWholeShare(share), shareDecimals(share)]).toEqual([isWhole, decimals]);
});

it.each([
  ['1000.50', '100.0', '1000.5'],
  ['-200', '50', '-100'],
  ['0.1', '33.33', '0.03333'],
  ['80', '150', '120'],
  ['-80', '0', '0'],
  ['999999999999999.99', '50', '499999999999999.995'],
])('of %s, a share of %s %% is %s', (value, share, part) => {
  expect(yoursOf(value, share)).toBe(part);
});

it('takes no guess at a missing share', () => {
  expect(() => holdsWholeShare('')).toThrow(DecimalParseError);
});
