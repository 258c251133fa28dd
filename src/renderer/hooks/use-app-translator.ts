import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { useMemo } from 'react';
import { useTranslations } from 'use-intl';

/** The translator that shared screens take. It keeps its identity while the messages do. */
export function useAppTranslator(): Translator {
  const t = useTranslations();
  return useMemo(() => ({ t }), [t]);
}
