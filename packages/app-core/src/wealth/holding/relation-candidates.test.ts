import type { Side } from '@orvelle/wealth/vocab/record.ts';
import { expect, it } from 'vitest';
import { insideTotal, mergeCandidates, offerable, visibleCandidates } from './relation-candidates.ts';

const row = (id: string, base: string | null, name = id) => ({ id, name, base, baseCurrency: 'EUR' });

it('offers assets, but neither the wrapper nor the one it sits in', () => {
  const read = (id: string, side: Side) => ({ id, name: id, type: { side }, value: row(id, '5') });
  const rows = [
    read('self', 'ASSET'),
    read('outer', 'ASSET'),
    read('loan', 'LIABILITY'),
    read('fund', 'ASSET'),
  ];
  expect(offerable(rows, 'self', 'outer')).toEqual([row('fund', '5')]);
});

it('keeps a holding in its first place, and never trades a known figure for none', () => {
  expect(
    mergeCandidates([row('a', null), row('b', '2')], [row('c', '3'), row('b', null, 'B'), row('a', '1')]),
  ).toEqual([row('a', '1'), row('b', '2', 'B'), row('c', '3')]);
});

it('draws what matches, and what is ticked whatever its name', () => {
  const all = [row('a', '1', 'Gold'), row('b', '1', 'Car'), row('c', '1', 'World Fund')];
  expect(visibleCandidates(all, ['a'], ' FUN ').map(({ id }) => id)).toEqual(['a', 'c']);
});

it.each([
  [['a', 'b'], '0.3'],
  [[], null],
  [['a', 'unvalued'], null],
  [['a', 'unread'], null],
])('the total of %j is %s', (picked, total) => {
  expect(insideTotal([row('a', '0.1'), row('b', '0.2'), row('unvalued', null)], picked)).toBe(total);
});
