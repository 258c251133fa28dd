import { Tabs, TabsList, TabsTrigger } from '../../components/ui/tabs.tsx';

interface PeriodTabsProps<Period> {
  periods: readonly Period[];
  value: Period;
  labelOf(period: NoInfer<Period>): string;
  onChange(period: NoInfer<Period>): void;
}

export function PeriodTabs<Period extends string>({
  periods,
  value,
  labelOf,
  onChange,
}: PeriodTabsProps<Period>) {
  return (
    <Tabs value={value} onValueChange={(next) => onChange(periods.find((each) => each === next) ?? value)}>
      <TabsList size="sm">
        {periods.map((period) => (
          <TabsTrigger key={period} value={period} className="flex-none">
            {labelOf(period)}
          </TabsTrigger>
        ))}
      </TabsList>
    </Tabs>
  );
}
