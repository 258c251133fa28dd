// Figures and dates travel as the reader typed them. Reading them, and refusing them, is the service's.
import type { DecimalString } from '../decimal.ts';
import type { CurrencyTreatment, FlowAnswer, RecordAction } from '../vocab/holding-writes.ts';
import type { BasisTreatment } from '../vocab/record.ts';

/** The same key after a 2xx replays the first answer. It is the whole body of archive, restore and undo. */
export interface KeyedRequest {
  idempotencyKey: string;
}

interface WriteReceipt {
  /** What an undo takes back. */
  receiptId: string;
}

/** POST /wealth/holdings */
export interface ManualHoldingCreate extends KeyedRequest {
  /** The type's slug. */
  type: string;
  name: string;
  quantity?: string;
  /** Of all units together. */
  value?: string;
  currency?: string;
  attributes?: { isin?: string; ticker?: string };
  expectedAnnualReturn?: string;
  reinvests?: boolean;
}

export interface HoldingCreateAnswer extends WriteReceipt {
  holdingId: string | null;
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
  /** Null removes a key; keys not named stay. */
  | { attributes: Record<string, string | null> }
  /** Null returns to the inherited period. */
  | { updateEveryDays: number | null }
  | { type: string }
  | { reinvests: boolean }
  /** By name; an account is opened when it is new. */
  | { account: string }
  /** Ids joined by ","; an empty text takes every pledge back. */
  | { securedBy: string }
  | { parent: string | null };

/** PATCH /wealth/holdings/:id, with exactly one change. */
export type HoldingPatch = KeyedRequest & HoldingChange;

export interface MoneyEcho {
  amount: DecimalString;
  currency?: string;
}

export interface HoldingPatchAnswer extends WriteReceipt {
  /** What the service read from the change. */
  understood: {
    value?: MoneyEcho;
    costBasis?: MoneyEcho;
    name?: string;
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
  /** What the part still held is worth now, and of that the reader's own part. */
  remainingValue: string | null;
  date: string | null;
  proceeds: SaleProceeds;
}

export interface HoldingSellAnswer extends WriteReceipt {
  /** The holding that received the proceeds. */
  cash: { id: string } | null;
}

/** POST /wealth/holdings/:id/currency */
export interface HoldingCurrencyRequest extends KeyedRequest {
  currency: string;
  treatment: CurrencyTreatment;
  /** How many of the new currency one of the old is. */
  rate: string | null;
}

export interface StatedFlow {
  direction: 'in' | 'out';
  amount: string;
}

/** POST /wealth/holdings/:id/events */
export interface HoldingEventRequest extends KeyedRequest {
  action: RecordAction;
  /** As all other money here that of the whole holding, except for income: that is what the reader received. */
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
  /** `amount.understood` is the figure as the service read it, in words. */
  understood: { amount?: { understood: string } };
}
