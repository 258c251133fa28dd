import { expect, it } from 'vitest';
import { getInitials, userInitials } from './initials.ts';

it.each([
  [' first middle  last ', undefined, 'FL'],
  ['solo', undefined, 'S'],
  ['First Middle', 'Name', 'FN'],
  ['🦊 𠮷田', undefined, '🦊𠮷'],
  ['   ', undefined, '?'],
  [null, 'Last', '?'],
])('shortens %j and %j to %s', (first, last, initials) => {
  expect(getInitials(first, last, '?')).toBe(initials);
});

it('falls back from the name to the address to a plain letter', () => {
  expect([{ name: ' ', email: 'ada@mail.example' }, {}].map(userInitials)).toEqual(['A', 'U']);
});
