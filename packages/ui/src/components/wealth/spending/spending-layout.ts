// Shared with the skeleton, so that the page takes its place without a jump.

export const PAGE_GRID = 'flex flex-col gap-6';

export const ROW_TWO = 'grid grid-cols-1 gap-6 @min-[55rem]/main:grid-cols-2';

export const CHART_HEIGHT = 'h-50 md:h-60';
