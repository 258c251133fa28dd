import { type AxisPlan, evenTicks } from '@orvelle/app-core/wealth/chart-axis.ts';
import { formatAxisDay, formatCalendarDate } from '@orvelle/wealth/display.ts';
import { useId, useMemo } from 'react';
import { Area, AreaChart, CartesianGrid, ReferenceDot, XAxis, YAxis } from 'recharts';
import { ChartContainer } from '../../ui/chart.tsx';
import { CHART_GRID, CHART_LINE, CHART_MARGIN, CHART_X_AXIS, CHART_Y_AXIS } from '../../ui/chart-look.ts';
import { ChartTooltip, ChartTooltipContent } from '../../ui/chart-tooltip.tsx';
import { useLocale } from '../i18n.ts';
import { AXIS_TICK, useAxisTickCount, Y_AXIS_WIDTH } from './axis.ts';

export interface CurvePoint {
  date: string;
  value: number;
  /** The exact figure, for the tooltip. */
  label: string;
  /** Draws a ring on the line. */
  isMarked?: boolean;
  /** A quieter line of the tooltip. */
  note?: string | null;
}

export interface CurvePlotProps {
  /** What the curve shows, for assistive technology. */
  name: string;
  /** Oldest first, and at least one. They stand evenly spaced whatever the gaps between their days. */
  points: readonly CurvePoint[];
  axis: AxisPlan;
  formatTick: (tick: number) => string;
}

const INK = 'var(--primary)';
/** What the library leaves between the gutter's edge and a label. */
const LABEL_GAP = 8;
/** A generous width of one character of an axis label. */
const LABEL_CHARACTER_WIDTH = 7;

export function CurvePlot({ name, points, axis, formatTick }: CurvePlotProps) {
  const locale = useLocale();
  const fillId = useId();
  const tickCount = useAxisTickCount();
  const config = useMemo(() => ({ value: { label: name, color: INK } }), [name]);
  const isOneDay = points.length === 1;
  // One day is plotted twice, so that it draws as a level line.
  const rows = useMemo(
    () => (isOneDay ? [...points, ...points] : points).map((point, x) => ({ ...point, x })),
    [points, isOneDay],
  );
  const longestLabel = Math.max(...axis.ticks.map((tick) => formatTick(tick).length));
  const gutter = Math.max(Y_AXIS_WIDTH, longestLabel * LABEL_CHARACTER_WIDTH + LABEL_GAP);

  return (
    <ChartContainer config={config} className="aspect-auto size-full">
      <AreaChart data={rows} margin={{ ...CHART_MARGIN, right: 4 }} aria-label={name}>
        <linearGradient id={fillId} x2="0" y2="1">
          <stop offset="5%" stopColor={INK} stopOpacity={0.2} />
          <stop offset="95%" stopColor={INK} stopOpacity={0} />
        </linearGradient>
        <CartesianGrid {...CHART_GRID} />
        <XAxis
          {...CHART_X_AXIS}
          dataKey="x"
          type="number"
          domain={[0, rows.length - 1]}
          ticks={evenTicks(rows.length, tickCount)}
          interval="preserveStartEnd"
          tick={AXIS_TICK}
          tickFormatter={(x: number) => (rows[x] ? formatAxisDay(rows[x].date, locale) : '')}
        />
        <YAxis
          {...CHART_Y_AXIS}
          width={gutter}
          domain={axis.domain}
          ticks={axis.ticks}
          interval={0}
          tick={{ ...CHART_Y_AXIS.tick, ...AXIS_TICK, dx: LABEL_GAP - gutter, width: undefined }}
          tickFormatter={formatTick}
        />
        <ChartTooltip
          content={
            <ChartTooltipContent
              hideLabel
              formatter={(_value, _name, _item, _index, point) => <Reading point={point} locale={locale} />}
            />
          }
        />
        <Area
          {...CHART_LINE}
          dataKey="value"
          baseValue={axis.domain[0]}
          stroke={INK}
          fill={isOneDay ? 'none' : `url(#${fillId})`}
        />
        {rows
          .filter((row) => row.isMarked)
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

function Reading({ point, locale }: { point: CurvePoint; locale: string }) {
  return (
    <div>
      <p className="font-medium">{formatCalendarDate(point.date, 'DAY', locale)}</p>
      <p className="mt-0.5 text-sm font-semibold">{point.label}</p>
      {point.note && <p className="mt-1 max-w-60 wrap-anywhere text-muted-foreground">{point.note}</p>}
    </div>
  );
}
