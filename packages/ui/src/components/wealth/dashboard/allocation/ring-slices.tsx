import type { AllocationRow } from '@orvelle/app-core/wealth/shape.ts';
import { useMemo } from 'react';
import { Pie, PieChart } from 'recharts';
import { CHART_RING } from '../../../ui/chart-look.ts';

export function RingSlices({ rows }: { rows: readonly AllocationRow[] }) {
  const slices = useMemo(
    () => rows.map(({ key, pct, colorVar }) => ({ name: key, value: Number(pct), fill: colorVar })),
    [rows],
  );
  return (
    // The legend says all that the ring shows, so it takes neither the keyboard nor the pointer.
    <PieChart responsive aria-hidden accessibilityLayer={false} className="pointer-events-none size-full">
      <Pie {...CHART_RING} data={slices} dataKey="value" rootTabIndex={-1} />
    </PieChart>
  );
}
