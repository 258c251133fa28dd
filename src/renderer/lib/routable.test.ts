import { expect, it } from 'vitest';
import { canRouteHref, isDeepLinkRoute, searchObject, searchParamsOf, splitHref } from './routable.ts';

it.each([
  ['/chat?starter=own', true],
  ['/chat/', true],
  ['/holdings/h7#history', true],
  ['/holdings/', false],
  ['/holdings/h7/more', false],
  ['/chatter', false],
  ['/Chat', false],
  ['//chat', false],
  ['chat', false],
  ['https://elsewhere.example/chat', false],
  ['', false],
])('can route %j: %s', (href, expected) => {
  expect(canRouteHref(['/', '/chat', '/holdings/$id'], href)).toBe(expected);
});

it.each([
  ['/nowhere?at=all', true],
  ['//elsewhere.example', false],
  ['/\\elsewhere.example', false],
  ['javascript:alert(1)', false],
  [`/chat?starter=${'x'.repeat(5000)}`, false],
])('judges deep link %#', (route, expected) => {
  expect(isDeepLinkRoute(route)).toBe(expected);
});

it.each([
  ['/a?x=1&x=2&y=%3F#top', { x: '2', y: '?' }],
  ['/a#top?x=1', {}],
  ['/a', {}],
])('takes the query of %s, without its fragment', (href, search) => {
  const { path, tail } = splitHref(href);
  expect([path, searchObject(tail)]).toEqual(['/a', search]);
});

it('hands screens the plain values of a query, as text', () => {
  expect(String(searchParamsOf({ page: 2, new: true, nested: { a: 1 }, none: null }))).toBe(
    'page=2&new=true',
  );
});
