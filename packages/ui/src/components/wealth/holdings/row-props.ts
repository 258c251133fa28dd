import type { HoldingListRow } from '@orvelle/app-core/wealth/holdings/list-row.ts';

/** What all rows of a list share. As long as it is the same object, no row that stays is drawn again. */
export interface RowSettings {
  baseCurrency: string;
  /** The day that relative dates are phrased against. */
  today: string;
  /** Whether a due row carries "Still correct" beside its date. */
  rowAction: boolean;
  /** The id of the holding whose page was left. Its row is mounted from the start, wherever it stands. */
  returnsTo: string | undefined;
  /** Gives a row its "Still correct". Absent for a reader who may not write, who gets no menus either. */
  onConfirm?(holding: HoldingListRow): () => void;
}

export interface HoldingRowProps {
  row: HoldingListRow;
  settings: RowSettings;
  /** Whether the row belongs to a long group, whose rows must all be exactly as high. */
  windowed: boolean;
}
