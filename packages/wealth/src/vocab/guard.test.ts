import { expect, it } from 'vitest';
import { visibilityRank } from './social.ts';
import { isSuperclass, SUPERCLASS_INFO } from './superclasses.ts';

it.each(['cash', ' CASH', '', 'OTHER', 'constructor', null, ['CASH']])('%j is no superclass', (value) => {
  expect(isSuperclass(value)).toBe(false);
});

it('knows the superclasses of both sides', () => {
  const sides = ['INCOME_RIGHT', 'MORTGAGE'].filter(isSuperclass).map((key) => SUPERCLASS_INFO[key].side);
  expect(sides).toEqual(['ASSET', 'LIABILITY']);
});

it('ranks an unknown visibility below all, so that leaving it counts as widening', () => {
  expect(['public', 'PRIVATE', 'UNLISTED', 'PUBLIC'].map(visibilityRank)).toEqual([-1, 0, 1, 2]);
});
