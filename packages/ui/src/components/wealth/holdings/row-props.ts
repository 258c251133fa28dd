import type { HoldingListRow } from '@orvelle/app-core/wealth/holdings/list-row.ts';
import type { ReactNode } from 'react';

/** What all rows of a list share. While it keeps its identity, no row that stays is drawn again. */
export interface RowSettings {
  baseCurrency: string;
  /** The day that relative dates are phrased against. */
  today: string;
  /** A due row carries "Still correct" beside its date. */
  rowAction: boolean;
  /** Absent for a reader who may not write. */
  onConfirm?(holdingId: string): () => void;
  /** Reads the list again after an edit in place. */
  onEdited(): unknown;
  renderActions(holdingId: string): ReactNode;
}

export interface HoldingRowProps {
  row: HoldingListRow;
  settings: RowSettings;
  /** One of a long group, whose rows must all be exactly as high. */
  windowed: boolean;
}
