import { useState } from 'react';
import type { WealthStorage } from '../host.tsx';
import { useWealthStorage } from '../storage.ts';

/** A curve reads as money, or as the change from its first point. */
export const CHART_MODES = ['MONEY', 'INDEX'] as const;
export type ChartMode = (typeof CHART_MODES)[number];

const MODE_STORAGE_KEY = 'wealth.chart.mode';

function storedMode(storage: WealthStorage): ChartMode {
  const stored = storage.read(MODE_STORAGE_KEY);
  return CHART_MODES.find((mode) => mode === stored) ?? 'MONEY';
}

/** One choice for this device, which every screen takes up when it opens. */
export function useChartMode() {
  const storage = useWealthStorage();
  const [mode, showMode] = useState(() => storedMode(storage));

  function setMode(next: ChartMode) {
    showMode(next);
    storage.write(MODE_STORAGE_KEY, next);
  }

  return { mode, setMode };
}
