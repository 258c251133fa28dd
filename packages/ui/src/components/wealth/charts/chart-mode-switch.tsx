import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { lowerCase } from '@orvelle/i18n/lib/message-key.ts';
import { CHART_MODES, type ChartMode } from './chart-mode.ts';
import { ChartSwitch } from './chart-switch.tsx';

interface ChartModeSwitchProps {
  mode: ChartMode;
  onModeChange: (mode: ChartMode) => void;
}

export function ChartModeSwitch({ mode, onModeChange }: ChartModeSwitchProps) {
  const t = useTranslations();
  return (
    <ChartSwitch
      name={t('wealth.chart.mode_label')}
      values={CHART_MODES}
      value={mode}
      onChange={onModeChange}
      labelOf={(value) => t(`wealth.chart.mode_${lowerCase(value)}`)}
    />
  );
}
