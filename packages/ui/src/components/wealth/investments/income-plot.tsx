import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { type AxisPlan, dayLabels } from '@orvelle/app-core/wealth/chart-axis.ts';
import type { IncomeBar } from '@orvelle/app-core/wealth/investments.ts';
import { Bar, BarChart, CartesianGrid } from 'recharts';
import { ChartContainer } from '../../ui/chart.tsx';
import { CHART_BAR, CHART_GRID, CHART_MARGIN } from '../../ui/chart-look.ts';
import { DateAxis, useAxisTickCount, ValueAxis } from '../charts/axis.tsx';
import { chartSlider, ReadingTooltip } from '../charts/reading-tooltip.tsx';

const INK = 'var(--chart-1)';

interface IncomePlotProps {
  name: string;
  bars: readonly IncomeBar[];
  axis: AxisPlan;
  formatTick: (tick: number) => string;
}

export function IncomePlot({ name, bars, axis, formatTick }: IncomePlotProps) {
  const { locale } = useLocale();
  const labels = dayLabels(bars, useAxisTickCount(), locale);
  return (
    <ChartContainer config={{ value: { label: name, color: INK } }} className="aspect-auto size-full">
      <BarChart {...chartSlider(name, bars)} data={bars} margin={{ ...CHART_MARGIN, right: 0 }}>
        <CartesianGrid {...CHART_GRID} />
        <DateAxis
          dataKey="date"
          ticks={[...labels.keys()]}
          tickFormatter={(date: string) => labels.get(date) ?? ''}
        />
        <ValueAxis plan={axis} formatTick={formatTick} />
        <ReadingTooltip />
        <Bar {...CHART_BAR} dataKey="value" fill={INK} minPointSize={2} />
      </BarChart>
    </ChartContainer>
  );
}
