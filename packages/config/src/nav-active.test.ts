import { expect, it } from 'vitest';
import { bestNavMatch, type NavMatchEntry, scoreNavMatch } from './nav-active.ts';

it.each<[NavMatchEntry, string, number]>([
  [{ url: '/admin' }, '/admin', 6],
  [{ url: '/admin' }, '/admin/users', 6],
  [{ url: '/admin' }, '/admin-tools', -1],
  [{ url: '/' }, '/anything', 1],
  [{ url: '/admin', match: 'exact' }, '/admin', 6],
  [{ url: '/admin', match: 'exact' }, '/admin/users', -1],
  [{ url: '/x', activeMatch: ['/a', '/a/b'] }, '/a/b/c', 4],
  [{ url: '/x', activeMatch: '/a' }, '/x', -1],
  [{ url: '/a', active: false }, '/a', -1],
  [{ active: true }, '/a', Number.POSITIVE_INFINITY],
  [{ url: '/a', active: true, external: true }, '/a', -1],
  [{}, '/a', -1],
])('%j on %s scores %d', (entry, pathname, score) => {
  expect(scoreNavMatch(entry, pathname)).toBe(score);
});

it('prefers the most specific entry, and of equals the first', () => {
  const entries = [{ url: '/a' }, { url: '/a/b' }, { url: '/a/b' }];
  expect(bestNavMatch(entries, '/a/b/c')).toBe(entries[1]);
});
