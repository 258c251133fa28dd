import { wealthConfig } from '@orvelle/config/wealth.ts';
import { isSuperclass } from '@orvelle/wealth/vocab/superclasses.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import type { Translate } from '../i18n/t-dynamic.ts';
import { UPDATE_PERIODS } from './update-periods.ts';

const CLASS_DEFAULT = 'default';

export interface CadenceOption {
  value: string;
  label: string;
  /** Null returns the holding to the period it inherits. */
  days: number | null;
}

const periodOption = (days: number, label: string): CadenceOption => ({ value: String(days), label, days });

/** What a holding's update reminder offers, and which of it is in force. */
export function cadenceOptions(
  { source, updateEveryDays }: HoldingDetail['cadence'],
  superclass: string,
  t: Translate,
): { options: CadenceOption[]; selected: CadenceOption } {
  const ownDays = source === 'holding' ? updateEveryDays : null;
  const days =
    ownDays !== null && isSuperclass(superclass)
      ? wealthConfig.updateCadenceDays[superclass]
      : updateEveryDays;
  const inherited = {
    value: CLASS_DEFAULT,
    label: t('wealth.holding.cadence.default', { days }),
    days: null,
  };

  const periods = UPDATE_PERIODS.map((period) => periodOption(period.days, t(period.holdingKey)));
  if (ownDays !== null && !periods.some((period) => period.days === ownDays)) {
    periods.push(periodOption(ownDays, t('wealth.holding.cadence.every_days', { count: ownDays })));
  }
  return {
    options: [...periods, inherited],
    selected: periods.find((period) => period.days === ownDays) ?? inherited,
  };
}
