import { nextTheme, resolveTheme, THEME_STORAGE_KEY } from '@orvelle/app-core/hooks/use-theme-core.ts';
import { pageStorage } from '@orvelle/app-core/lib/page-storage.ts';
import { ThemeContext, type ThemeState } from '@orvelle/app-core/theme/theme-context.ts';
import { type ReactNode, useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { applyResolvedTheme, onSystemThemeChange, readStoredTheme, systemPrefersDark } from '../lib/theme.ts';

export function ThemeProvider({ children }: { children?: ReactNode }) {
  const [theme, switchTo] = useState(readStoredTheme);
  const resolvedTheme = resolveTheme(theme, useSyncExternalStore(onSystemThemeChange, systemPrefersDark));

  useLayoutEffect(() => applyResolvedTheme(resolvedTheme), [resolvedTheme]);

  const state = useMemo((): ThemeState => {
    const setTheme: ThemeState['setTheme'] = (preference) => {
      pageStorage.setItem(THEME_STORAGE_KEY, preference);
      switchTo(preference);
    };
    return { theme, resolvedTheme, setTheme, cycleTheme: () => setTheme(nextTheme(theme)) };
  }, [theme, resolvedTheme]);

  return <ThemeContext value={state}>{children}</ThemeContext>;
}
