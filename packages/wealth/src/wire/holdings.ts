import type { DecimalString } from '../decimal.ts';
import type {
  DatePrecision,
  EvidenceKind,
  HoldingStatus,
  LedgerEventKind,
  PositionUnit,
  ReturnSource,
  Side,
} from '../vocab/record.ts';
import type { Superclass } from '../vocab/superclasses.ts';
import type { ChosenType } from './holding-types.ts';

export type Freshness = 'fresh' | 'due' | 'overdue';

/** What the whole holding is worth; a debt is a positive amount. */
export interface HoldingValue {
  /** Null together with `native` when nothing values it; null alone while its rate is missing. */
  base: DecimalString | null;
  baseCurrency: string;
  native: DecimalString | null;
  currency: string;
  /** The code `native` is in when that is not `currency`. */
  nativeCurrency?: string | null;
}

/** What an asset earns or a debt costs, in per cent a year. */
export interface ExpectedReturn {
  percent: DecimalString;
  source: ReturnSource;
}

export interface HoldingListItem {
  id: string;
  name: string;
  status: HoldingStatus;
  type: { label: string; side: Side; superclass: Superclass };
  quantity: DecimalString | null;
  unit: PositionUnit;
  value: HoldingValue;
  yourSharePercent: DecimalString;
  yourShareApplies: boolean;
  expectedReturn: ExpectedReturn | null;
  /** False for whichever of a wrapper and its contents would count twice. */
  contributes: boolean;
  /** It is worth what is inside it, not its own figure. */
  ownValueSuperseded: boolean;
  sold: boolean;
  saleReceiptId: string | null;
  freshness: { freshness: Freshness; lastConfirmedOn: string | null; lastPricedOn: string | null };
  /** A feed should value it, and none has a current price. */
  unpriced: boolean;
  livePriced: boolean;
  account: { name: string } | null;
}

export type HoldingListQuery = { status: HoldingStatus; limit: string; cursor?: string };

/** GET /wealth/holdings */
export interface HoldingListPage {
  items: HoldingListItem[];
  nextCursor?: string | null;
  baseCurrency: string;
  hasArchived: boolean;
}

export interface HoldingSearchResult {
  id: string;
  name: string;
  type: { side: Side };
  value: Pick<HoldingValue, 'base' | 'baseCurrency'>;
}

/** GET /wealth/search */
export interface HoldingSearchAnswer {
  results: HoldingSearchResult[];
}

export interface LedgerRow {
  id: string;
  kind: LedgerEventKind;
  receiptId: string | null;
  occurredOn: string | null;
  precision: DatePrecision;
  /** Signed. On a money holding it is the change of the balance. */
  quantityDelta: DecimalString | null;
  /** The money moved, or the value that a valuation states. */
  totalAmount: DecimalString | null;
  currency: string;
  evidence: EvidenceKind;
}

export interface ValueReading {
  date: string;
  value: DecimalString;
  currency: string;
}

interface HoldingDetailFacts {
  freshness: HoldingListItem['freshness'] & { lastValuedOn: string | null; evidence: EvidenceKind | null };
  facts: {
    gainSinceCost: { amount: DecimalString; percent: DecimalString | null } | null;
    /** As the reader received it. */
    income12m: { events: number; total: DecimalString };
    expectedReturn: ExpectedReturn | null;
    reinvests: boolean;
  };
  /** `unknownCount` counts the sales with no cost on record. */
  lots: { realisedGain: { known: DecimalString; unknownCount: number } };
  /** `source` is "holding" for a period of its own, any other text for an inherited one. */
  cadence: { source: string; updateEveryDays: number };
  notOnStatement: { account: string | null; since: string } | null;
  ownValueSuperseded: boolean;
  /** In any order. */
  valueHistory: ValueReading[];
  /** Newest first. */
  recentActivity: LedgerRow[];
}

export interface CollateralRow {
  id: string;
  name: string;
  sharePct: DecimalString;
}

export interface HoldingRelations {
  children: { id: string; name: string }[];
  parent: { id: string } | null;
  collateral: { securedBy: CollateralRow[]; secures: CollateralRow[] };
  counterparty: { id: string; name: string } | null;
  ownership: { partyId: string; label: string; sharePct: DecimalString }[];
}

/** GET /wealth/holdings/:id */
export interface HoldingDetail extends HoldingDetailFacts, HoldingRelations {
  id: string;
  name: string;
  status: HoldingStatus;
  sold: boolean;
  saleReceiptId: string | null;
  type: ChosenType & { side: Side };
  account: { name: string } | null;
  currency: string;
  unit: PositionUnit;
  quantity: DecimalString | null;
  value: HoldingValue;
  livePriced: boolean;
  unpriced: boolean;
  instrument: { name: string; hasLivePrice: boolean } | null;
  /** By fact key, in display order. */
  attributes: Record<string, string | boolean>;
  /** "value", "acquired_on", "cost_basis" or the key of an intake fact. */
  missing: string[];
  acquired: { date: string | null; precision: DatePrecision };
  costBasis: { total: DecimalString | null };
  yourShareApplies: boolean;
  yourSharePercent: DecimalString;
  /** The reader's part through every wrapper around it, which their net worth counts. */
  countedSharePercent: DecimalString;
  /** The service's day: relative dates are measured against it, not against the device's clock. */
  today: string;
  restating: boolean;
}
