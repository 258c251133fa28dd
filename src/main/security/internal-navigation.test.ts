import { expect, it } from 'vitest';
import { isInternalNavigation } from './internal-navigation.ts';

it.each([
  ['file:///opt/a%7Eb/index.html?x=1#/chat', true, false],
  ['file:///opt/a~b/index.html', true, false],
  ['file:///opt/a~b/planted.html', false, false],
  ['file://share.example/opt/a~b/index.html', false, false],
  ['http://localhost:5173/any/path', false, true],
  ['http://localhost:5174/', false, false],
  ['orvelle://chat', false, false],
  ['about:blank', false, false],
  ['not an address', false, false],
])('%s is internal when packaged: %s, in development: %s', (target, packaged, development) => {
  expect(isInternalNavigation(target, undefined, 'file:///opt/a%7Eb/index.html')).toBe(packaged);
  expect(isInternalNavigation(target, 'http://localhost:5173')).toBe(development);
});

it('takes no two opaque origins for the same', () => {
  expect(isInternalNavigation('data:text/html,hello', 'localhost:5173')).toBe(false);
});
