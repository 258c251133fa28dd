import { cx } from '../../lib/cx.ts';

/** Of the chat page's conversation column. Its foot makes room for whatever stands in the corner and would cover Send. */
export const PAGE_COLUMN_PADDING = cx(
  'pb-[max(0.75rem,var(--support-launcher-clearance,0px))]',
  '[body:has([data-slot=impersonation-banner])_&]:pb-22',
);
