// The axis rule of every wealth chart.
import type { AxisPlan } from '@orvelle/app-core/wealth/chart-axis.ts';
import { useIsMobile } from '../../../hooks/use-is-mobile.ts';
import { CHART_Y_AXIS } from '../../ui/chart-look.ts';

export const AXIS_TICKS = 5;
export const NARROW_AXIS_TICKS = 3;

/** A narrow window gets fewer labels, never smaller ones. */
export const AXIS_TICK = { fontSize: 12 };

/** Room for a compact amount. */
export const Y_AXIS_WIDTH = 60;

/** How many labels a date axis carries. */
export function useAxisTickCount(): number {
  return useIsMobile() ? NARROW_AXIS_TICKS : AXIS_TICKS;
}

/** What the library leaves between the gutter's edge and a label. */
const LABEL_GAP = 8;
/** A generous width of one character of an axis label. */
const LABEL_CHARACTER_WIDTH = 7;

/** To spread into the library's axis. The gutter grows with its longest label. */
export function valueAxis({ domain, ticks }: AxisPlan, formatTick: (tick: number) => string) {
  const longestLabel = Math.max(...ticks.map((tick) => formatTick(tick).length));
  const gutter = Math.max(Y_AXIS_WIDTH, longestLabel * LABEL_CHARACTER_WIDTH + LABEL_GAP);
  return {
    ...CHART_Y_AXIS,
    width: gutter,
    domain,
    ticks,
    interval: 0,
    tick: { ...CHART_Y_AXIS.tick, ...AXIS_TICK, dx: LABEL_GAP - gutter, width: undefined },
    tickFormatter: formatTick,
  };
}
