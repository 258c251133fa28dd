import { useTheme } from '@orvelle/app-core/theme/theme-context.ts';
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { ThemeProvider } from './theme-provider.tsx';

const root = document.documentElement;

afterEach(() => {
  cleanup();
  localStorage.clear();
  root.removeAttribute('style');
  root.classList.remove('dark');
  vi.unstubAllGlobals();
});

it('follows the system until the reader chooses, and keeps the choice', () => {
  const system = Object.assign(new EventTarget(), { matches: false });
  vi.stubGlobal('matchMedia', () => system);
  localStorage.setItem('theme', 'sepia');
  const { result } = renderHook(useTheme, { wrapper: ThemeProvider });
  const seen = () => [result.current.theme, root.classList.contains('dark'), root.style.colorScheme];
  expect(seen()).toEqual(['system', false, 'light']);

  system.matches = true;
  act(() => void system.dispatchEvent(new Event('change')));
  expect(seen()).toEqual(['system', true, 'dark']);

  act(() => result.current.cycleTheme());
  expect([...seen(), localStorage.getItem('theme')]).toEqual(['light', false, 'light', 'light']);
});
