import { parseTheme, resolveTheme, THEME_STORAGE_KEY } from '@orvelle/app-core/hooks/use-theme-core.ts';
import { pageStorage } from '@orvelle/app-core/lib/page-storage.ts';

/** The reader's choice; without one, the system's. */
export function applyTheme() {
  const preference = parseTheme(pageStorage.getItem(THEME_STORAGE_KEY));
  const theme = resolveTheme(preference, matchMedia('(prefers-color-scheme: dark)').matches);
  document.documentElement.classList.toggle('dark', theme === 'dark');
}
