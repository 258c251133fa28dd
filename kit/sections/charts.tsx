import { formatCompactMoney, formatMoney } from '@orvelle/app-core/wealth/format.ts';
import { ChartContainer } from '@orvelle/ui/components/ui/chart.tsx';
import { type ChartConfig, ChartContext } from '@orvelle/ui/components/ui/chart-config.ts';
import {
  CHART_BAR,
  CHART_GRID,
  CHART_LINE,
  CHART_MARGIN,
  CHART_RING,
  CHART_X_AXIS,
  CHART_Y_AXIS,
} from '@orvelle/ui/components/ui/chart-look.ts';
import { ChartTooltip, ChartTooltipContent } from '@orvelle/ui/components/ui/chart-tooltip.tsx';
import { ChartLine, Landmark } from 'lucide-react';
import { Area, AreaChart, Bar, BarChart, CartesianGrid, Pie, PieChart, XAxis, YAxis } from 'recharts';
import type { Section } from '../section.ts';
import { Specimen } from '../specimen.tsx';

export const section: Section = { title: 'Charts', icon: ChartLine, Specimens };

const ENGLISH = { locale: 'en', dash: 'unknown' };
const compactEuros = (amount: number) => formatCompactMoney(String(amount), 'EUR', ENGLISH);

const MONTHS = [
  { month: 'Jul', worth: 884_210.5, received: 420, fees: 90 },
  { month: 'Aug', worth: 902_730.08, received: 418, fees: 120 },
  { month: 'Sep', worth: 921_480.12, received: 1310, fees: 240 },
  { month: 'Oct', worth: 913_055.4, received: 465, fees: 0 },
  { month: 'Nov', worth: 926_900, received: 442, fees: 110 },
  { month: 'Dec', worth: 934_531.27, received: 1496, fees: 260 },
];

const SLICES = [
  { slice: 'property', value: 760_000 },
  { slice: 'funds', value: 212_500 },
  { slice: 'pension', value: 143_900 },
  { slice: 'cash', value: 60_700 },
].map((row) => ({ ...row, fill: `var(--color-${row.slice})` }));

const config: ChartConfig = {
  worth: { label: 'Net worth', color: 'var(--primary)' },
  received: { label: 'Received', color: 'var(--chart-1)' },
  fees: { label: 'Fees', theme: { light: 'var(--chart-2)', dark: 'var(--chart-3)' } },
  property: { label: 'Real estate', color: 'var(--chart-1)' },
  funds: { label: 'Funds', color: 'var(--chart-2)' },
  pension: { label: 'Retirement', color: 'var(--chart-3)' },
  cash: { label: 'Cash', color: 'var(--chart-4)', icon: Landmark },
};

const exactAmount = (value: unknown) => (
  <div className="grid gap-1">
    <p className="text-sm font-semibold">{formatMoney(String(value), 'EUR', ENGLISH)}</p>
    <p className="text-muted-foreground">At the month's end</p>
  </div>
);

function NetWorth() {
  return (
    <ChartContainer config={config} className="aspect-auto h-56 w-full">
      <AreaChart data={MONTHS} margin={CHART_MARGIN} aria-label="Net worth">
        <linearGradient id="worth-fill" x2="0" y2="1">
          <stop offset="5%" stopColor="var(--color-worth)" stopOpacity={0.2} />
          <stop offset="95%" stopColor="var(--color-worth)" stopOpacity={0} />
        </linearGradient>
        <CartesianGrid {...CHART_GRID} />
        <XAxis {...CHART_X_AXIS} dataKey="month" />
        <YAxis {...CHART_Y_AXIS} domain={[875_000, 950_000]} tickCount={4} tickFormatter={compactEuros} />
        <ChartTooltip defaultIndex={2} content={<ChartTooltipContent formatter={exactAmount} />} />
        <Area {...CHART_LINE} dataKey="worth" stroke="var(--color-worth)" fill="url(#worth-fill)" />
      </AreaChart>
    </ChartContainer>
  );
}

function Income() {
  return (
    <ChartContainer config={config} className="w-full">
      <BarChart data={MONTHS} margin={CHART_MARGIN} aria-label="Income and fees">
        <CartesianGrid {...CHART_GRID} />
        <XAxis {...CHART_X_AXIS} dataKey="month" />
        <YAxis {...CHART_Y_AXIS} ticks={[0, 500, 1000, 1500]} tickFormatter={compactEuros} />
        <ChartTooltip defaultIndex={2} content={<ChartTooltipContent />} />
        <Bar {...CHART_BAR} dataKey="received" fill="var(--color-received)" />
        <Bar {...CHART_BAR} dataKey="fees" fill="var(--color-fees)" />
      </BarChart>
    </ChartContainer>
  );
}

function Allocation() {
  return (
    <ChartContainer config={config} className="w-full">
      <PieChart aria-label="Allocation">
        <ChartTooltip content={<ChartTooltipContent hideLabel nameKey="slice" />} />
        <Pie {...CHART_RING} data={SLICES} dataKey="value" nameKey="slice" rootTabIndex={-1} />
      </PieChart>
    </ChartContainer>
  );
}

function Tooltips() {
  const hovering = (name: string) => ({
    active: true,
    label: 'Sep 2026',
    payload: [{ graphicalItemId: name, name, value: 1310, color: 'var(--chart-1)' }],
  });
  return (
    <ChartContext value={{ config }}>
      <ChartTooltipContent {...hovering('received')} />
      <ChartTooltipContent {...hovering('received')} indicator="line" />
      <ChartTooltipContent {...hovering('received')} indicator="dashed" />
      <ChartTooltipContent {...hovering('received')} hideIndicator />
      <ChartTooltipContent {...hovering('cash')} hideLabel />
    </ChartContext>
  );
}

function Specimens() {
  return (
    <>
      <Specimen title="Line" wide>
        <NetWorth />
      </Specimen>
      <Specimen title="Bars">
        <Income />
      </Specimen>
      <Specimen title="Ring">
        <Allocation />
      </Specimen>
      <Specimen title="Tooltips: dot, line, dashed, no mark, icon" wide className="items-start gap-4">
        <Tooltips />
      </Specimen>
    </>
  );
}
