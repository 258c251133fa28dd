import {
  type TranslationValues,
  type Translator,
  tDynamic as translate,
} from '@orvelle/app-core/i18n/t-dynamic.ts';
import { useCallback } from 'react';
import { useWealthHost } from './host.tsx';

export const useTranslations = () => useWealthHost().useTranslations();

export const useLocale = () => useWealthHost().useLocale();

/** A sandboxed page has no process, and so never counts as one under development. */
function isDevelopment() {
  const { process } = globalThis as { process?: { env?: { NODE_ENV?: string } } };
  const mode = process?.env?.NODE_ENV;
  return mode !== undefined && mode !== 'production';
}

/** Translates a key that is known only at run time. */
export const tDynamic = (t: Translator['t'], key: string, values?: TranslationValues) =>
  translate({ t }, key, values, isDevelopment());

/** Keeps its identity as long as the host's translator does, so rows may be memoised on it. */
export function useTDynamic() {
  const t = useTranslations();
  return useCallback((key: string, values?: TranslationValues) => tDynamic(t, key, values), [t]);
}
