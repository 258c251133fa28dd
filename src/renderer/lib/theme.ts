import {
  parseTheme,
  type ResolvedTheme,
  resolveTheme,
  THEME_STORAGE_KEY,
} from '@orvelle/app-core/hooks/use-theme-core.ts';
import { pageStorage } from '@orvelle/app-core/lib/page-storage.ts';

const darkScheme = () => matchMedia('(prefers-color-scheme: dark)');

export const systemPrefersDark = () => darkScheme().matches;

export function onSystemThemeChange(listener: () => void): () => void {
  const scheme = darkScheme();
  scheme.addEventListener('change', listener);
  return () => scheme.removeEventListener('change', listener);
}

export const readStoredTheme = () => parseTheme(pageStorage.getItem(THEME_STORAGE_KEY));

export function applyResolvedTheme(resolved: ResolvedTheme) {
  const root = document.documentElement;
  root.classList.toggle('dark', resolved === 'dark');
  root.style.colorScheme = resolved;
}

export const applyStoredTheme = () =>
  applyResolvedTheme(resolveTheme(readStoredTheme(), systemPrefersDark()));
