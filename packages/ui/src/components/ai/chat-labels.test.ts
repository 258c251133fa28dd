import { expect, it } from 'vitest';
import { findCounterText, resolveFindLabels } from './chat-labels.ts';

it('keeps the default of every label that the host leaves out', () => {
  expect(resolveFindLabels({ placeholder: 'Suchen', next: undefined })).toMatchObject({
    placeholder: 'Suchen',
    next: 'Next match',
    close: 'Close find',
  });
});

it.each([
  ['', 0, ''],
  ['cabin', 0, 'Nichts'],
  ['cabin', 3, '1 of 3'],
])('the counter for "%s" with %i matches reads "%s"', (query, count, text) => {
  expect(findCounterText({ query, position: 1, count }, { noResults: 'Nichts' })).toBe(text);
});
