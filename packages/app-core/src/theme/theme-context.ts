import type { ThemePreference } from '@orvelle/config/config-types.ts';
import { createContext } from 'react';
import { useProvided } from '../hooks/use-provided.ts';
import type { ResolvedTheme } from '../hooks/use-theme-core.ts';

export interface ThemeState {
  theme: ThemePreference;
  resolvedTheme: ResolvedTheme;
  setTheme(preference: ThemePreference): void;
  cycleTheme(): void;
}

export const ThemeContext = createContext<ThemeState | null>(null);

export const useTheme = () => useProvided(ThemeContext, 'useTheme must be used within a ThemeProvider');
