// Figures and dates travel as the reader typed them. The service reads them, or refuses them. The client
// tells the person's own day in each address, as `?today=`.
import type { DecimalString } from '../decimal.ts';
import type { CurrencyTreatment, FlowAnswer, RecordAction } from '../vocab/holding-writes.ts';
import type { BasisTreatment } from '../vocab/record.ts';

/**
 * Repeating a write that has succeeded under the same key writes nothing, and gives the first answer again.
 * Archive, restore and undo send nothing but this key.
 */
export interface KeyedRequest {
  idempotencyKey: string;
}

/** How the service has read a typed text, in words. */
interface Understood {
  understood: string;
}

interface WriteReceipt {
  /** The id by which the write can be undone. */
  receiptId?: string | null;
}

/** POST /wealth/holdings */
export interface ManualHoldingCreate extends KeyedRequest {
  /** The type's slug. */
  type: string;
  name: string;
  quantity?: string;
  /** The value of all units together. */
  value?: string;
  currency?: string;
  attributes?: { isin?: string; ticker?: string };
  expectedAnnualReturn?: string;
  reinvests?: boolean;
}

export interface HoldingCreateAnswer extends WriteReceipt {
  holdingId?: string | null;
}

export type HoldingChange =
  | { value: string }
  | { quantity: string }
  | { name: string }
  | { acquired: string }
  | { costBasis: string }
  | { yourShare: string }
  | { expectedAnnualReturn: string | null }
  | { paysAmount: string; paysEvery: 'month' | 'year' }
  /** Null removes an attribute. Those that are not named stay. */
  | { attributes: Record<string, string | null> }
  /** Null returns to the period that the holding inherits. */
  | { updateEveryDays: number | null }
  | { type: string }
  | { reinvests: boolean }
  /** The account's name. One that does not exist yet is opened. */
  | { account: string }
  /** The ids of the assets that secure a debt, joined by ",". An empty text releases all of them. */
  | { securedBy: string }
  | { parent: string | null };

/** PATCH /wealth/holdings/:id, with exactly one change. */
export type HoldingPatch = KeyedRequest & HoldingChange;

export interface MoneyEcho {
  amount: DecimalString;
  currency?: string;
}

export interface HoldingPatchAnswer extends WriteReceipt {
  /** What the service read from the typed text. */
  understood: {
    value?: MoneyEcho;
    quantity?: DecimalString;
    costBasis?: MoneyEcho;
    name?: string;
    acquired?: Understood;
    rate?: { percent: DecimalString };
    dueOn?: string | null;
  };
  dueOn?: string | null;
}

/** POST /wealth/holdings/:id/confirm */
export type HoldingConfirmRequest = Record<string, never>;

export type SaleProceeds =
  { to: 'none' } | { to: 'new'; name: string } | { to: 'existing'; holdingId: string };

/** POST /wealth/holdings/:id/sell */
export interface HoldingSellRequest extends KeyedRequest {
  /** What the reader's own part brought. */
  amount: string;
  quantity: string | null;
  /** The reader's own part of what is still held after the sale, at its value now. */
  remainingValue: string | null;
  date: string | null;
  proceeds: SaleProceeds;
}

export interface HoldingSellAnswer extends WriteReceipt {
  /** The holding that received the proceeds. */
  cash?: { id: string } | null;
  /** `quantity` is there when a part was sold, and `date` when one was typed. */
  understood?: { quantity?: DecimalString; date?: Understood };
}

/** POST /wealth/holdings/:id/currency */
export interface HoldingCurrencyRequest extends KeyedRequest {
  currency: string;
  treatment: CurrencyTreatment;
  /** How many of the new currency one unit of the old one is. */
  rate: string | null;
}

export interface StatedFlow {
  direction: 'in' | 'out';
  amount: string;
}

/** POST /wealth/holdings/:id/events */
export interface HoldingEventRequest extends KeyedRequest {
  action: RecordAction;
  /**
   * The money of the whole holding, as everywhere in this request. Only for income is it what the reader
   * received, and with the sale of some units all money is that of the reader's own part.
   */
  amount: string | null;
  quantity: string | null;
  unitPrice: string | null;
  date: string | null;
  note: string | null;
  remainingValue?: string;
  basisTreatment?: BasisTreatment;
  flowsSince?: FlowAnswer;
  flows?: StatedFlow[];
}

export interface HoldingEventAnswer extends WriteReceipt {
  /** `quantity` is how many units moved or were counted. `date` is there when one was typed. */
  understood: { amount?: Understood; quantity?: DecimalString; date?: Understood };
}
