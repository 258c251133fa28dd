import type { DecimalString } from '../decimal.ts';
import type { GrowthRange } from '../ranges.ts';
import type { DatePrecision, LedgerEventKind, LiquidityBucket, PositionUnit, Side } from '../vocab/record.ts';
import type { Superclass } from '../vocab/superclasses.ts';

export interface SummaryMoney {
  /** The amount in the base currency; null while an exchange rate is missing. */
  base?: DecimalString | null;
}

export interface GrowthEntry {
  range: GrowthRange;
  /** The net worth at the range's start. */
  from?: DecimalString | null;
  /** Null when the range cannot be compared. */
  delta?: DecimalString | null;
}

/** GET /wealth/portfolio */
export interface PortfolioSummary {
  asOf: string;
  today: string;
  baseCurrency: string;
  netWorth: SummaryMoney;
  counts: { holdings: number };
  growth: GrowthEntry[];
  /** Set while some exchange rate is missing. No change is stated then. */
  changeSuspended: boolean;
  /** Set while the service works out the history again after a change of share. */
  restating: boolean;
  awaitingCurrencies: string[];
  passiveIncome?: { perMonth?: DecimalString | null } | null;
  /** Each wrapper is counted as one holding, under its own superclass. */
  bySuperclass: Partial<Record<Superclass, SummaryMoney>>;
  /** Each wrapper is split into what it holds. */
  bySuperclassLookthrough: Partial<Record<Superclass, SummaryMoney>>;
  byLiquidity: Partial<Record<LiquidityBucket, SummaryMoney>>;
}

export type SeriesQuery = { from: string; to: string; step: string };

export interface NetWorthPoint {
  date: string;
  netWorth?: DecimalString | null;
}

/** A day on which holdings first entered the series. */
export interface FirstRecorded {
  date: string;
  count: number;
  names: string[];
}

/** GET /wealth/series */
export interface NetWorthSeries {
  /** Oldest first. */
  points: NetWorthPoint[];
  firstRecorded?: FirstRecorded[] | null;
  restating?: boolean | null;
}

export type NeedReason =
  | 'DUE'
  | 'OVERDUE'
  | 'MISSING_VALUE'
  | 'UNPRICED'
  | 'NOT_ON_STATEMENT'
  | 'EARNINGS_UNKNOWN'
  | 'COST_UNKNOWN'
  | 'AWAITING_RATE'
  | 'UNSUPPORTED_CURRENCY';

export type BankNeedReason = 'BANK_ACCESS_ENDED' | 'BANK_ACCESS_ENDING' | 'BANK_PAUSED_CREDITS';

export interface IncompleteItem {
  holdingId: string;
  name: string;
  reason: NeedReason;
  dueOn?: string | null;
  account?: string | null;
  accountId?: string | null;
  side: Side;
  /** Absent counts as true. */
  feedLinked?: boolean | null;
}

export interface IncompleteAccount {
  accountId: string;
  account: string;
  /** How many holdings of the account are due. */
  holdings: number;
  dueOn: string;
  lastStatementOn?: string | null;
}

export interface IncompleteBank {
  reason: BankNeedReason;
  connectionId: string;
  bank: string;
  endsOn?: string | null;
  accounts: string[];
}

/** GET /wealth/incomplete */
export interface IncompleteAnswer {
  items: IncompleteItem[];
  accounts?: IncompleteAccount[] | null;
  banks?: IncompleteBank[] | null;
  today?: string | null;
}

export interface RecentItem {
  id: string;
  kind: LedgerEventKind;
  holdingId?: string | null;
  holdingName?: string | null;
  side: Side;
  unit?: PositionUnit | null;
  quantityDelta?: DecimalString | null;
  /** Null when the event moved no money. */
  amount?: {
    base?: DecimalString | null;
    baseCurrency: string;
    native?: DecimalString | null;
    currency: string;
  } | null;
  receiptId?: string | null;
  occurredOn: string;
  precision: DatePrecision;
}

/** One write of the reader. Undoing it takes back all rows of the list that carry its id. */
export interface RecentReceipt {
  id: string;
  activityCount: number;
  undoable: boolean;
}

/** GET /wealth/recent */
export interface RecentAnswer {
  /** Newest first. */
  items: RecentItem[];
  receipts?: RecentReceipt[] | null;
}
