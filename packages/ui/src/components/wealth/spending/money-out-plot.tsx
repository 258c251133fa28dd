import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { AxisPlan } from '@orvelle/app-core/wealth/chart-axis.ts';
import type { MoneyOutBar } from '@orvelle/app-core/wealth/spending/overview.ts';
import { Bar, BarChart, CartesianGrid, Rectangle } from 'recharts';
import { isRepeatedClick } from '../../../lib/stray-press.ts';
import { ChartContainer } from '../../ui/chart.tsx';
import { CHART_BAR, CHART_GRID, CHART_MARGIN } from '../../ui/chart-look.ts';
import { ChartTooltip, ChartTooltipContent } from '../../ui/chart-tooltip.tsx';
import { DateAxis, ValueAxis } from '../charts/axis.tsx';

const BAR_COLOUR = 'var(--chart-1)';
/** Mixed with the card's colour, since the grid would show through a transparent bar. */
const DIMMED_COLOUR = `color-mix(in srgb, ${BAR_COLOUR} 45%, var(--card))`;

type WrittenBar = MoneyOutBar & { amount: string };

interface MoneyOutPlotProps {
  bars: WrittenBar[];
  axis: AxisPlan;
  formatTick(tick: number): string;
  onJump(day: string): void;
}

export function MoneyOutPlot({ bars, axis, formatTick, onJump }: MoneyOutPlotProps) {
  const label = useTranslations()('wealth.spending.hero.money_out');
  const current = bars.findIndex((bar) => bar.current);
  // The library spreads a row into its elements, where a `key` does not belong.
  const rows = bars.map(({ key: _, ...row }) => row);
  return (
    <ChartContainer
      aria-hidden
      config={{ value: { label, color: BAR_COLOUR } }}
      className="aspect-auto size-full select-none"
    >
      <BarChart data={rows} margin={{ ...CHART_MARGIN, right: 4, bottom: 0 }} accessibilityLayer={false}>
        <CartesianGrid {...CHART_GRID} />
        <DateAxis dataKey="label" />
        <ValueAxis plan={axis} formatTick={formatTick} />
        <ChartTooltip
          cursor={{ fill: 'var(--muted)', fillOpacity: 0.5 }}
          content={
            <ChartTooltipContent
              formatter={(_value, _name, _item, _index, bar: WrittenBar) => (
                <p className="text-sm font-semibold">{bar.amount}</p>
              )}
            />
          }
        />
        <Bar
          {...CHART_BAR}
          dataKey="value"
          fill={BAR_COLOUR}
          cursor="pointer"
          shape={(bar) => (
            <Rectangle {...bar} fill={current < 0 || bar.payload.current ? BAR_COLOUR : DIMMED_COLOUR} />
          )}
          // Pressing a bar far back shifts the bars, and the rest of a double click would take another.
          onClick={({ payload }) => isRepeatedClick() || onJump((payload as WrittenBar).period.from)}
        />
      </BarChart>
    </ChartContainer>
  );
}
