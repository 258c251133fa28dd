import type { Translate } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { UPDATE_PERIODS } from '@orvelle/app-core/wealth/update-periods.ts';

export const periodOptions = (t: Translate) =>
  UPDATE_PERIODS.map(({ days, key }) => ({ value: String(days), label: t(key) }));
