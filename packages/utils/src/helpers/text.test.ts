import { expect, it } from 'vitest';
import { stripHtml, truncateText } from './text.ts';

it.each([
  ['Hello world', 5, 'Hello...'],
  [' fits', 5, ' fits'],
  ['ab   cd', 4, 'ab...'],
  ['ab😀', 3, 'ab...'],
  ['cafe\u0301s', 5, 'cafe...'],
  ['cafe\u0301', 5, 'cafe\u0301'],
])('cuts %j at %i to %j', (text, maxLength, cut) => {
  expect(truncateText(text, maxLength)).toBe(cut);
});

it.each([
  [' <p class="a">p&nbsp;q</p>', 'p q'],
  ['a &lt;b&gt; c', 'a &lt;b&gt; c'],
  ['x < y', 'x < y'],
])('reduces %j to %j', (html, text) => {
  expect(stripHtml(html)).toBe(text);
});
