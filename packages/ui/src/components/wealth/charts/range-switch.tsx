import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { CHANGE_RANGES } from '@orvelle/app-core/wealth/presentation.ts';
import { lowerCase } from '@orvelle/i18n/lib/message-key.ts';
import type { GrowthRange } from '@orvelle/wealth/ranges.ts';
import { ChartSwitch } from './chart-switch.tsx';

interface RangeSwitchProps {
  range: GrowthRange;
  onRangeChange: (range: GrowthRange) => void;
}

export function RangeSwitch({ range, onRangeChange }: RangeSwitchProps) {
  const t = useTranslations();
  return (
    <ChartSwitch
      values={CHANGE_RANGES}
      value={range}
      onChange={onRangeChange}
      labelOf={(value) => t(`wealth.range.${lowerCase(value)}`)}
    />
  );
}
