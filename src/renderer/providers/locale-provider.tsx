import { LocaleContext, type LocaleState } from '@orvelle/app-core/i18n/locale-context.ts';
import { pageStorage } from '@orvelle/app-core/lib/page-storage.ts';
import { i18nConfig } from '@orvelle/config/i18n.ts';
import { type ReactNode, useMemo, useState } from 'react';
import { LOCALE_STORAGE_KEY, messagesByLocale } from '../lib/messages.ts';

const locales = [...messagesByLocale.keys()];

export function getInitialLocale(available: readonly string[]): string {
  const stored = pageStorage.getItem(LOCALE_STORAGE_KEY);
  return available.find((code) => code === stored) ?? i18nConfig.defaultLocale;
}

export function LocaleProvider({ children }: { children?: ReactNode }) {
  const [locale, switchTo] = useState(() => getInitialLocale(locales));
  const state = useMemo(
    (): LocaleState => ({
      locale,
      locales,
      setLocale(code) {
        if (!locales.includes(code)) return;
        pageStorage.setItem(LOCALE_STORAGE_KEY, code);
        switchTo(code);
      },
    }),
    [locale],
  );
  return <LocaleContext value={state}>{children}</LocaleContext>;
}
