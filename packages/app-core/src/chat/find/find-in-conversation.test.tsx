import { expect, it } from 'vitest';
import { collectMatchRanges } from './find-in-conversation.ts';

it.each([
  ['abc <b>Abc</b> a<i>bc</i>', 'ABC', ['abc', 'Abc']],
  ['aaaaa', 'aa', ['aa', 'aa']],
  ['İİ Xi', 'xI', ['Xi']],
  ['İ', 'i', []],
  ['<p data-chat-find-ignore><b>a</b></p><style>a{}</style><i class="sr-only">a</i>A', 'a', ['A']],
  ['a', '', []],
  ['a'.repeat(1500), 'a', Array(1000).fill('a')],
])('finds matches (%#)', (html, query, expected) => {
  const root = Object.assign(document.createElement('div'), { innerHTML: html });
  expect(collectMatchRanges(root, query).map(String)).toEqual(expected);
});
