import { expect, it } from 'vitest';
import { englishTranslator } from '../i18n/english-translator.ts';
import { quantitySign, quantityText, showsQuantity } from './quantity-wording.ts';

it.each([
  ['CUR', '500', false],
  ['ITEM', '1.0', false],
  ['SHARE', '0', false],
  ['SHARE', ' ', false],
  ['SHARE', null, false],
  ['ITEM', '3', '3 items'],
  ['SHARE', '1.00', '1 share'],
  ['SHARE', '1.5', '1.5 shares'],
  ['PERCENT', '25', '25%'],
  ['TOKEN', '0.123456785', '0.12345678 tokens'],
  ['UNIT', '123456789012345.12345678', '123,456,789,012,345.12345678 units'],
] as const)('%s %j reads %j', (unit, quantity, text) => {
  expect(showsQuantity(unit, quantity) && quantityText(englishTranslator.t, unit, quantity, 'en')).toBe(text);
});

it('keeps the direction of a change apart from its count', () => {
  expect(['2', '-2', '0', '-0'].map(quantitySign)).toEqual(['+', '-', '', '']);
  expect(quantityText(englishTranslator.t, 'SHARE', '-1', 'en')).toBe('1 share');
});
