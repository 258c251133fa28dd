// Widths come from here and never from content, so folding a group moves no column. They follow the width
// of the list itself, which the side panel changes.

/**
 * In a narrow list this column is hidden, and its content stands under the value instead. In one a little wider it
 * starts closer to the value, or "11 months ago" would run into the row's menu.
 */
export const UPDATED_CELL_CLASS = 'hidden pl-3 @min-[35rem]/holdings:table-cell @min-[42rem]/holdings:pl-10';

/** The width of the column of values, by which a long amount finds its size. */
export const VALUE_ROOM_CLASS =
  '[--value-room:7.5rem] @min-[25rem]/holdings:[--value-room:10rem] @min-[35rem]/holdings:[--value-room:22cqi]';

/** In a narrow list the names take what the figures leave, and in a wide one each column has its part. */
const HOLDINGS_COLUMN_CLASS = {
  name: '@min-[35rem]/holdings:w-[50%]',
  value: 'w-(--value-room)',
  updated: `w-[20%] ${UPDATED_CELL_CLASS}`,
  actions: 'w-9 @min-[35rem]/holdings:w-[8%]',
};

/** The same columns, with room for "Still correct" beside the date. */
const HOLDINGS_ACTION_COLUMN_CLASS = {
  ...HOLDINGS_COLUMN_CLASS,
  name: '@min-[35rem]/holdings:w-[40%]',
  updated: `w-[30%] ${UPDATED_CELL_CLASS}`,
};

export const holdingsColumnClass = (rowAction: boolean) =>
  rowAction ? HOLDINGS_ACTION_COLUMN_CLASS : HOLDINGS_COLUMN_CLASS;
