export const DATA_TABLE_PAGE_SIZES: readonly number[] = [10, 25, 50, 100];

export type PaginationItem = { type: 'page'; value: number } | { type: 'ellipsis'; key: 'left' | 'right' };

const LEFT_GAP: PaginationItem = { type: 'ellipsis', key: 'left' };
const RIGHT_GAP: PaginationItem = { type: 'ellipsis', key: 'right' };

const page = (value: number): PaginationItem => ({ type: 'page', value });
const pages = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, step) => page(from + step));

/** Pages count from 1. A long list always has the same length, so the buttons stay under the pointer. */
export function buildPaginationItems(
  current: number,
  pageCount: number,
  siblingCount: number,
): PaginationItem[] {
  if (pageCount <= 2 * siblingCount + 5) return pages(1, pageCount);

  const left = current - siblingCount;
  const right = current + siblingCount;
  const run = 2 * siblingCount + 3;
  if (left <= 2) return [...pages(1, run), RIGHT_GAP, page(pageCount)];
  if (right >= pageCount - 1) return [page(1), LEFT_GAP, ...pages(pageCount - run + 1, pageCount)];
  return [page(1), LEFT_GAP, ...pages(left, right), RIGHT_GAP, page(pageCount)];
}
