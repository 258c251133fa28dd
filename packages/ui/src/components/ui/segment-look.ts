// A recessed track on which the chosen segment stands raised.

export const SEGMENT_TRACK = 'squircle figures bg-muted p-0.5 dark:bg-black/25';

export const SEGMENT =
  'squircle focus-ring inline-flex items-center justify-center gap-1.5 font-medium whitespace-nowrap transition-colors duration-100 focus-visible:z-10';

export const segmentTone = (isChosen: boolean) =>
  isChosen
    ? 'bg-card text-foreground shadow-quiet dark:bg-secondary'
    : 'text-muted-foreground not-disabled:hover:text-foreground';
