import { expect, it } from 'vitest';
import { isForeignFile, isInternalNavigation } from './internal-navigation.ts';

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

it('knows its page on a drive whose letter Chromium has capitalised', () => {
  expect(isInternalNavigation('file:///C:/app/index.html', undefined, 'file:///c:/app/index.html')).toBe(
    true,
  );
  expect(isInternalNavigation('file:///D:/app/index.html', undefined, 'file:///c:/app/index.html')).toBe(
    false,
  );
});

it.each([
  ['file:///C:/a%20b/renderer/assets/index.js?v=1', false],
  ['https://elsewhere.example/picture.png', false],
  ['file:///C:/a%20b/renderer-old/index.js', true],
  ['file:///C:/a%20b/renderer/../main/index.cjs', true],
  ['file:///C:/a%20b/renderer/..%2Fmain/index.cjs', true],
  ['file:///C:/a%20b/renderer/assets%5C..%5C..%5Csecret', true],
  ['file://share.example/C:/a%20b/renderer/index.js', true],
])('%s is a foreign file: %s', (url, expected) => {
  expect(isForeignFile(url, new URL('file:///c:/a b/renderer/'))).toBe(expected);
});
