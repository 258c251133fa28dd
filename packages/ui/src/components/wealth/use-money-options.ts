import type { MoneyFormatOptions } from '@orvelle/app-core/wealth/format.ts';
import { useMemo } from 'react';
import { useLocale, useTranslations } from './i18n.ts';

/** For the formatters: the reader's locale, and the word for a figure that the record lacks. */
export function useMoneyOptions(): MoneyFormatOptions {
  const locale = useLocale();
  const dash = useTranslations()('wealth.date.unknown');
  return useMemo(() => ({ locale, dash }), [locale, dash]);
}
