import { expect, it } from 'vitest';
import { buildPaginationItems } from './pagination-items.ts';

it.each([
  [1, 0, 1, ''],
  [1, 1, 1, '1'],
  [4, 7, 1, '1 2 3 4 5 6 7'],
  [3, 8, 1, '1 2 3 4 5 … 8'],
  [4, 8, 1, '1 … 3 4 5 … 8'],
  [5, 8, 1, '1 … 4 5 6 … 8'],
  [6, 8, 1, '1 … 4 5 6 7 8'],
  [12, 10, 1, '1 … 6 7 8 9 10'],
  [1, 12, 2, '1 2 3 4 5 6 7 … 12'],
  [5, 12, 2, '1 … 3 4 5 6 7 … 12'],
])('page %i of %i with %i siblings lists "%s"', (current, pageCount, siblingCount, expected) => {
  const items = buildPaginationItems(current, pageCount, siblingCount);
  expect(items.map((item) => (item.type === 'page' ? item.value : '…')).join(' ')).toBe(expected);
});
