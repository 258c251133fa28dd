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
  const isDark = resolved === 'dark';
  const turns = root.classList.contains('dark') !== isDark;
  root.toggleAttribute('data-theme-turns', turns);
  root.classList.toggle('dark', isDark);
  root.style.colorScheme = resolved;
  if (!turns) return;
  // Reading a size has the new colours take effect before transitions are allowed again.
  void root.offsetWidth;
  root.removeAttribute('data-theme-turns');
}

export const applyStoredTheme = () =>
  applyResolvedTheme(resolveTheme(readStoredTheme(), systemPrefersDark()));
