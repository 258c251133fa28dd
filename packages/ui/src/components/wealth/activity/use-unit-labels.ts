import { positionUnitLabels } from '@orvelle/app-core/wealth/presentation.ts';
import { useMemo } from 'react';
import { useTranslations } from '../i18n.ts';

/** For `formatQuantity`. Take them once for a list, not in every row. */
export function useUnitLabels() {
  const t = useTranslations();
  return useMemo(() => positionUnitLabels(t), [t]);
}
