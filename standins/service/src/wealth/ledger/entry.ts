import type { DecimalString } from '@orvelle/wealth/decimal.ts';
import type {
  BasisTreatment,
  DatePrecision,
  EvidenceKind,
  LedgerEventKind,
  PositionUnit,
} from '@orvelle/wealth/vocab/record.ts';
import type { ChosenType } from '@orvelle/wealth/wire/holding-types.ts';
import type { ExpectedReturn } from '@orvelle/wealth/wire/holdings.ts';
import { compareDays } from './days.ts';

export interface Dated {
  occurredOn: string;
  precision: DatePrecision;
}

/** What holds for a holding's whole history. The last word written wins. */
export interface Facts {
  name: string;
  type: ChosenType;
  currency: string;
  sharePercent: DecimalString;
  rate: ExpectedReturn | null;
  reinvests: boolean;
  attributes: Record<string, string>;
  acquired: Dated | null;
  updateEveryDays: number | null;
  account: string | null;
  parentId: string | null;
  securedBy: string[];
  /** The day of the statement that no longer showed it. */
  notOnStatementSince: string | null;
}

/** What an entry does to its holding. Amounts are in the currency the holding had when it was written. */
export interface Effect {
  /** On a holding's first entry. The quantity counts from the start, so that earlier sales find it. */
  opens?: { unit: PositionUnit; quantity: DecimalString };
  facts?: Partial<Facts>;
  /** The signed change of the units held, or of a money holding's balance. */
  delta?: DecimalString;
  /** The money that changed hands. */
  amount?: DecimalString;
  /** `amount` is for the reader's share only, not for the whole holding. */
  isOwnPart?: boolean;
  /** What the units coming in add to the cost; null when nobody knows. */
  addedCost?: DecimalString | null;
  /** The cost of all that is held after this entry. */
  statedCost?: DecimalString;
  /** The value after this entry, and the quantity it was stated for. */
  stated?: { value: DecimalString; quantity: DecimalString };
  /** The ticker of the feed from here on. */
  instrument?: string | null;
  /** Multiplies every amount written before. */
  conversionRate?: DecimalString;
  /** Why the holding leaves the books. */
  exit?: 'archived' | 'sold' | 'given_up';
  basisTreatment?: BasisTreatment;
  note?: string;
}

export interface Draft extends Dated, Effect {
  holdingId: string;
  /** Null for a correction that no activity list shows, such as a new name. */
  kind: LedgerEventKind | null;
  evidence: EvidenceKind;
}

export interface Entry extends Draft {
  /** Rises in the order of writing. */
  sequence: number;
  receiptId: string;
  recordedAt: string;
}

export type ListedEntry = Entry & { kind: LedgerEventKind };

export const isListed = (entry: Entry): entry is ListedEntry => entry.kind !== null;

export const inOrderOfEvents = (a: Entry, b: Entry) =>
  compareDays(a.occurredOn, b.occurredOn) || a.sequence - b.sequence;
