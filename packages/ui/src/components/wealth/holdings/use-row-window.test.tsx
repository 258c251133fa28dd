import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { useRowWindow } from './use-row-window.ts';

afterEach(cleanup);

it.each([
  [60, { windowed: false, end: 60, padBottom: '0rem' }],
  [61, { windowed: true, end: 22, padBottom: `${39 * 5.5}rem` }],
])('starts a group of %i rows as %j', (count, expected) => {
  expect(renderHook(() => useRowWindow(count)).result.current).toMatchObject(expected);
});

it('follows the window where nothing else scrolls, and never reaches past a group that shrank', async () => {
  const { result, rerender } = renderHook(useRowWindow, { initialProps: 500 });
  const anchor = document.createElement('tr');
  act(() => result.current.anchorRef(anchor));

  anchor.getBoundingClientRect = () => new DOMRect(0, -200 * 88);
  window.dispatchEvent(new Event('scroll'));
  const inView = Math.ceil(window.innerHeight / 88);
  await waitFor(() => expect(result.current).toMatchObject({ start: 192, end: 208 + inView }));

  rerender(100);
  expect(result.current).toMatchObject({ start: 100, end: 100, padTop: '550rem', padBottom: '0rem' });
});
