import { Tabs, TabsList, TabsTrigger } from '../../ui/tabs.tsx';

interface ChartSwitchProps<Value extends string> {
  values: readonly Value[];
  value: Value;
  onChange: (value: Value) => void;
  labelOf: (value: Value) => string;
  /** The accessible name, where the segments don't speak for themselves. */
  name?: string;
}

/**
 * The one segmented control of a chart card's header, so that two side by side read as one cluster. It looks and moves
 * like tabs but has no panels, so it is a toolbar. The screen reader Orca takes tabs that come with a new page for the
 * place of the keyboard, and no longer heeds the keys that lead through the page.
 */
export function ChartSwitch<Value extends string>({
  values,
  value,
  onChange,
  labelOf,
  name,
}: ChartSwitchProps<Value>) {
  function choose(selected: unknown) {
    const known = values.find((candidate) => candidate === selected);
    if (known) onChange(known);
  }

  return (
    <Tabs value={value} onValueChange={choose} className="min-w-0">
      <TabsList size="sm" role="toolbar" aria-label={name}>
        {values.map((candidate) => (
          <TabsTrigger
            key={candidate}
            value={candidate}
            role="button"
            aria-selected={undefined}
            aria-pressed={candidate === value}
            className="flex-auto"
          >
            {labelOf(candidate)}
          </TabsTrigger>
        ))}
      </TabsList>
    </Tabs>
  );
}
