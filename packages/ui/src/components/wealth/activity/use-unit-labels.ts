import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { positionUnitLabels } from '@orvelle/app-core/wealth/presentation.ts';
import { useMemo } from 'react';

/** For `formatQuantity`. Take them once for a list, not in every row. */
export function useUnitLabels() {
  const t = useTranslations();
  return useMemo(() => positionUnitLabels(t), [t]);
}
