// The axis rule of every wealth chart.
import { useIsMobile } from '../../../hooks/use-is-mobile.ts';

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
