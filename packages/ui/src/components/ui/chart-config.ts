import { isObjectLike } from '@orvelle/utils/helpers/records.ts';
import { type ComponentType, createContext, type ReactNode, use } from 'react';

export type ChartTheme = 'light' | 'dark';

export interface ChartSeries {
  label?: ReactNode;
  /** Replaces the colour mark in a row of the tooltip. */
  icon?: ComponentType;
  color?: string;
  /** Wins over `color` in the themes that it names. */
  theme?: Partial<Record<ChartTheme, string>>;
}

/** The keys become names of custom properties. Use constants, ids or indexes, never a name somebody typed. */
export type ChartConfig = Record<string, ChartSeries>;

export const ChartContext = createContext<{ config: ChartConfig } | null>(null);

export function useChart() {
  const context = use(ChartContext);
  if (!context) throw new Error('useChart must be used within a <ChartContainer />');
  return context;
}

function textAt(source: unknown, key: string) {
  const value = isObjectLike(source) ? source[key] : undefined;
  return typeof value === 'string' ? value : undefined;
}

/**
 * Finds the series of a hovered item. In a chart of lines, `key` is the series itself, such as "income". In a
 * ring, `key` may be a field such as "category", whose value names the series. That field stands in the item,
 * or in the row of data that it was drawn from.
 */
export function getPayloadConfigFromPayload(config: ChartConfig, item: unknown, key: string) {
  if (!isObjectLike(item)) return undefined;
  const name = textAt(item, key) ?? textAt(item.payload, key) ?? key;
  return Object.hasOwn(config, name) ? config[name] : config[key];
}
