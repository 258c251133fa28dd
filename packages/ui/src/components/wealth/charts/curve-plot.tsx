import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { type AxisPlan, dayLabels } from '@orvelle/app-core/wealth/chart-axis.ts';
import { useId, useMemo } from 'react';
import { Area, AreaChart, CartesianGrid, ReferenceDot } from 'recharts';
import { ChartContainer } from '../../ui/chart.tsx';
import { CHART_GRID, CHART_LINE, CHART_MARGIN } from '../../ui/chart-look.ts';
import { DateAxis, useAxisTickCount, ValueAxis } from './axis.tsx';
import { chartSlider, type Reading, ReadingTooltip } from './reading-tooltip.tsx';

interface CurvePoint extends Reading {
  value: number;
  /** Draws a ring on the line. */
  isMarked?: boolean;
}

export interface CurvePlotProps {
  /** What the curve shows, for assistive technology. */
  name: string;
  /** Oldest first, and at least one. They stand evenly spaced whatever the gaps between their days. */
  points: readonly CurvePoint[];
  axis: AxisPlan;
  formatTick: (tick: number) => string;
  /** How a single point is drawn: as a level line unless given. */
  oneDay?: 'level' | 'dot';
  /** Whether each value holds until the day of the next, instead of sloping towards it. */
  isStepped?: boolean;
}

const INK = 'var(--primary)';

export function CurvePlot({
  name,
  points,
  axis,
  formatTick,
  oneDay = 'level',
  isStepped = false,
}: CurvePlotProps) {
  const { locale } = useLocale();
  const fillId = useId();
  const labels = dayLabels(points, useAxisTickCount(), locale);
  const config = useMemo(() => ({ value: { label: name, color: INK } }), [name]);
  const isOneDay = points.length === 1;
  const isDot = isOneDay && oneDay === 'dot';
  // A level line is one day plotted twice.
  const rows = useMemo(
    () => (isOneDay && !isDot ? [...points, ...points] : points).map((point, x) => ({ ...point, x })),
    [points, isOneDay, isDot],
  );

  return (
    <ChartContainer config={config} className="aspect-auto size-full">
      <AreaChart {...chartSlider(name, points)} data={rows} margin={{ ...CHART_MARGIN, right: 4 }}>
        <linearGradient id={fillId} x2="0" y2="1">
          <stop offset="5%" stopColor={INK} stopOpacity={0.2} />
          <stop offset="95%" stopColor={INK} stopOpacity={0} />
        </linearGradient>
        <CartesianGrid {...CHART_GRID} />
        <DateAxis
          dataKey="x"
          type="number"
          domain={isDot ? [-1, 1] : [0, rows.length - 1]}
          ticks={points.flatMap(({ date }, x) => (labels.has(date) ? [x] : []))}
          tickFormatter={(x: number) => labels.get(rows[x]?.date ?? '') ?? ''}
        />
        <ValueAxis plan={axis} formatTick={formatTick} />
        <ReadingTooltip />
        <Area
          {...CHART_LINE}
          {...(isStepped && { type: 'stepAfter' })}
          dataKey="value"
          baseValue={axis.domain[0]}
          stroke={INK}
          fill={isOneDay ? 'none' : `url(#${fillId})`}
        />
        {rows
          .filter((row) => row.isMarked || isDot)
          .map(({ x, value }) => (
            <ReferenceDot
              key={x}
              x={x}
              y={value}
              r={3}
              fill="var(--background)"
              stroke={INK}
              strokeWidth={1.5}
            />
          ))}
      </AreaChart>
    </ChartContainer>
  );
}
