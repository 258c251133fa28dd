/** The outline, fill and states of everything one types into or picks from. */
export const FIELD_SURFACE = [
  'squircle focus-ring border border-input bg-card text-sm text-foreground focus-visible:outline-offset-0 dark:bg-white/3',
  'placeholder:text-muted-foreground aria-invalid:border-destructive aria-invalid:[--ring:var(--destructive)]',
  'disabled:cursor-not-allowed disabled:opacity-50',
].join(' ');

/** A small control takes clicks from around it too. */
export const WIDE_CLICK_AREA = 'relative after:absolute after:-inset-x-3 after:-inset-y-2';
