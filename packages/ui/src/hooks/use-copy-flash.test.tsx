import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { useCopyFlash } from './use-copy-flash.ts';

afterEach(() => {
  cleanup();
  Reflect.deleteProperty(document, 'execCommand');
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('stays copied until a moment after the latest copy', async () => {
  vi.useFakeTimers();
  const { result } = renderHook(() => useCopyFlash());
  await act(() => result.current[1]('one'));
  act(() => vi.advanceTimersByTime(1000));
  await act(() => result.current[1]('two'));
  act(() => vi.advanceTimersByTime(1499));
  expect(result.current[0]).toBe(true);
  act(() => vi.advanceTimersByTime(1));
  expect(result.current[0]).toBe(false);
  expect(await navigator.clipboard.readText()).toBe('two');
});

it.each([true, false])('with the clipboard refused, the copy command decides (%s)', async (succeeds) => {
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('refused'));
  document.execCommand = () => succeeds && document.querySelector('textarea')?.value === 'text';
  const { result } = renderHook(() => useCopyFlash());
  expect(await act(() => result.current[1]('text'))).toBe(succeeds);
  expect(result.current[0]).toBe(succeeds);
  expect(document.querySelector('textarea')).toBeNull();
});
