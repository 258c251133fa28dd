import { clamp } from '@orvelle/utils/helpers/clamp.ts';
import { isObjectLike } from '@orvelle/utils/helpers/records.ts';
import type { Rectangle, Size } from 'electron';

export interface WindowBounds extends Size {
  x?: number;
  y?: number;
}

/** For a stored geometry that is of no use. */
const DEFAULT_BOUNDS: WindowBounds = { width: 900, height: 670 };
/** Wider than the interface's breakpoint, below which the sidebar, and with it all navigation, is gone. */
export const MIN_WINDOW_SIZE: Size = { width: 800, height: 560 };

export const firstRunBounds = (area: Size): WindowBounds => ({
  width: Math.min(1920, area.width),
  height: Math.min(1080, area.height),
});

const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);

export function parseBounds(value: unknown): WindowBounds {
  if (!isObjectLike(value)) return DEFAULT_BOUNDS;
  const { width, height, x, y } = value;
  if (!isFiniteNumber(width) || !isFiniteNumber(height)) return DEFAULT_BOUNDS;
  return { width, height, ...(isFiniteNumber(x) && { x }), ...(isFiniteNumber(y) && { y }) };
}

export function clampToArea({ x, y, ...size }: WindowBounds, area: Rectangle): WindowBounds {
  const width = clamp(size.width, MIN_WINDOW_SIZE.width, area.width);
  const height = clamp(size.height, MIN_WINDOW_SIZE.height, area.height);
  return {
    width,
    height,
    ...(x !== undefined && { x: clamp(x, area.x, area.x + area.width - width) }),
    ...(y !== undefined && { y: clamp(y, area.y, area.y + area.height - height) }),
  };
}
