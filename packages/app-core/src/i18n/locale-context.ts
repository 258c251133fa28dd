import { createContext } from 'react';
import { useProvided } from '../hooks/use-provided.ts';

export interface LocaleState {
  locale: string;
  /** Ignores a code that is not among `locales`. */
  setLocale(code: string): void;
  locales: readonly string[];
}

export const LocaleContext = createContext<LocaleState | null>(null);

export const useLocale = () => useProvided(LocaleContext, 'useLocale must be used within a LocaleProvider');
