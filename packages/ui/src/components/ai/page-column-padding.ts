/** Of the chat page's conversation column. Its foot makes room for the support launcher, which would cover Send. */
export const PAGE_COLUMN_PADDING = 'pb-[max(0.75rem,var(--support-launcher-clearance,0px))]';
