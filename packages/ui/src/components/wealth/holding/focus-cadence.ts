/** The id of the "Update reminder" row, and the fragment of a link to it. */
export const CADENCE_ANCHOR = 'cadence';

export function focusCadence() {
  const row = document.getElementById(CADENCE_ANCHOR);
  row?.scrollIntoView({ block: 'center' });
  row?.focus({ preventScroll: true });
}
