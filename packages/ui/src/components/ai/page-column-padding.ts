/** Of the chat page's conversation column. Its foot makes room for the support launcher, which would cover Send. */
export const PAGE_COLUMN_PADDING = [
  'p-4 pb-[max(1rem,var(--support-launcher-clearance,0px))]',
  'md:p-6 md:pb-[max(1.5rem,var(--support-launcher-clearance,0px))]',
].join(' ');
