import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { formatCalendarDate } from '@orvelle/wealth/display.ts';
import { ChartTooltip, ChartTooltipContent } from '../../ui/chart-tooltip.tsx';

export interface Reading {
  date: string;
  /** The exact figure. */
  label: string;
  /** A quieter line below it. */
  note?: string | null;
}

/**
 * Arrow keys move along a chart, so it is a slider, which first tells the newest figure. Recharts would make it an
 * application. Orca takes that for a document of its own, and says neither the chart nor the control after it.
 */
export const chartSlider = (name: string, readings: readonly Reading[]) => ({
  role: 'slider',
  'aria-label': name,
  'aria-valuetext': readings.at(-1)?.label,
});

/** The tooltip of a chart whose rows are readings. */
export function ReadingTooltip() {
  return (
    <ChartTooltip
      content={
        <ChartTooltipContent
          hideLabel
          // By its key a reading is new as a whole. Else a screen reader would pass over a figure equal to the last.
          formatter={(_value, _name, _item, _index, reading) => (
            <ReadingLines key={reading.date} {...reading} />
          )}
        />
      }
    />
  );
}

function ReadingLines({ date, label, note }: Reading) {
  return (
    <div>
      <p className="font-medium">{formatCalendarDate(date, 'DAY', useLocale().locale)}</p>
      <p className="mt-0.5 text-sm font-semibold">{label}</p>
      {note && <p className="mt-1 max-w-60 wrap-anywhere text-muted-foreground">{note}</p>}
    </div>
  );
}
