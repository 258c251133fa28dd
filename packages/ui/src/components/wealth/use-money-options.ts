import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { MoneyFormatOptions } from '@orvelle/app-core/wealth/format.ts';
import { useMemo } from 'react';

/** For the formatters: the reader's locale, and the word for a figure that the record lacks. */
export function useMoneyOptions(): MoneyFormatOptions {
  const { locale } = useLocale();
  const dash = useTranslations()('wealth.date.unknown');
  return useMemo(() => ({ locale, dash }), [locale, dash]);
}
