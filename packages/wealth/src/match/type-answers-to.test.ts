import { expect, it } from 'vitest';
import { CURATED_TYPES, findCuratedType } from '../catalog/catalog.ts';
import { TYPE_ALIASES } from './type-aliases.ts';
import { typeAnswersTo } from './type-answers-to.ts';

const search = (query: string) =>
  CURATED_TYPES.filter((type) => typeAnswersTo(type, query)).map(({ label }) => label);

it.each([
  ['peer-to-peer', ['P2P lending position']],
  ['401k', ['401(k) / 403(b)']],
  [' 401(K) ', ['401(k) / 403(b)']],
  ['flat', ['Inflation-linked bond', 'Primary residence']],
  ['checking current', []],
  ['jéwellery', []],
])('"%s" finds %j', (query, labels) => {
  expect(search(query)).toEqual(labels);
});

it('offers every type while nothing is typed', () => {
  expect(search(' - ')).toHaveLength(CURATED_TYPES.length);
});

it("matches a workspace's own type on its label, whatever its slug", () => {
  const own = { slug: 'constructor', label: 'Bee hives' };
  expect(['hive', 'honey'].map((query) => typeAnswersTo(own, query))).toEqual([true, false]);
});

it('has aliases for curated types only', () => {
  expect(Object.keys(TYPE_ALIASES).filter((slug) => !findCuratedType(slug))).toEqual([]);
});
