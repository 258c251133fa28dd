import { type Dec, type DecimalString, dec } from '@orvelle/wealth/decimal.ts';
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
  /** On what is stated for a month or a year that was over: it stands after all else of that time. */
  closesPeriod?: boolean;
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
  /** The bank's account that keeps it up to date, for as long as that is connected. */
  bankAccountId?: string;
}

/** What an entry does to its holding. Amounts are in the currency the holding had when it was written. */
export interface Effect {
  /** On a holding's first entry. The quantity counts from the start, so that earlier sales find it. */
  opens?: { unit: PositionUnit; quantity: DecimalString };
  facts?: Partial<Facts>;
  /** The signed change of the units held, or of a money holding's balance. */
  delta?: DecimalString;
  /** How many are held after this entry. The fold finds `delta`. */
  counted?: DecimalString;
  /** All that is held goes. */
  takesAll?: boolean;
  /** A row on the way to its receipt's balance. The fold finds how much it comes to. */
  explains?: 'flow' | 'earnings';
  /**
   * On all that is written with a balance of an earlier day. Its flows are told since the balance before
   * it, and so hold what else is on record for that time. Others are told since money last moved.
   */
  countsFromBalance?: boolean;
  /** On a balance of which the reader is not sure how it came about. */
  isUnexplained?: boolean;
  /** The money that changed hands. */
  amount?: DecimalString;
  /** `amount` is for this share only, not for the whole holding. */
  forPercent?: DecimalString;
  /** What the units coming in add to the cost; null when nobody knows. */
  addedCost?: DecimalString | null;
  /** The cost of all that the books held when this was written. */
  statedCost?: DecimalString;
  /** What each change that can still be undone had added to that, by its receipt. Undone, it takes its part back. */
  costParts?: Record<string, DecimalString>;
  /** The value after this entry. With a quantity it is a price: it follows how many are held that day. */
  stated?: { value: DecimalString; quantity?: DecimalString };
  /** On the value of what a change has left: the date of that change. */
  restOf?: Dated;
  /** The ticker of the feed from here on. */
  instrument?: string | null;
  /** Multiplies every amount written before. */
  conversionRate?: DecimalString;
  /** Why the holding leaves the books. */
  exit?: 'archived' | 'sold' | 'given_up';
  /** Another holding has taken over its figures, and it is on no day's books. */
  mergedInto?: string;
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

type Placed = Dated & Pick<Entry, 'sequence'>;

const rankInDay = ({ closesPeriod, precision }: Dated) => (closesPeriod ? (precision === 'YEAR' ? 2 : 1) : 0);

export const inOrderOfEvents = (a: Placed, b: Placed) =>
  compareDays(a.occurredOn, b.occurredOn) || rankInDay(a) - rankInDay(b) || a.sequence - b.sequence;

/** An entry's money for the whole holding. A share of nothing does not tell it. */
export function wholeAmountOf({ amount, forPercent = '100' }: Effect): Dec | null {
  return amount && dec(forPercent).gt(0) ? dec(amount).times(100).div(forPercent) : null;
}
