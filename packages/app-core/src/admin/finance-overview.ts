import type { AdminEntityType } from './admin-rows.ts';

export const FINANCE_RANGES = ['7d', '30d', '90d', '365d'] as const;
export type FinanceRange = (typeof FINANCE_RANGES)[number];

/** Amounts in major units by their ISO currency code. They are never added up across currencies. */
export type ByCurrency = Record<string, number>;

export interface LedgerEntity {
  entityType: AdminEntityType;
  entityId: string;
  name: string;
}

/** The figures of the chosen window. `prior` is the same figure for the equally long window before it. */
export interface FinanceKpis {
  revenue: { byCurrency: ByCurrency; prior: ByCurrency };
  costUsd: { value: number; prior: number };
  newPayingCustomers: { value: number; prior: number };
  /** 80 means 80 %. */
  marginPercent?: number | null;
  /** All credits that are unspent now, whatever the window. */
  creditsOutstanding: number;
  creditsSpentInRange: number;
}

/** Whether the books of credits add up. These figures are over all time, and in credits. */
export interface FinanceIntegrity {
  ledgerDelta: number;
  mismatches: (LedgerEntity & { balance: number; ledgerSum: number; delta: number })[];
  debtors: (LedgerEntity & { balance: number })[];
}

export interface DrawnVsCostBlock {
  drawnUsd?: number | null;
  /** Negative when usage cost more than it drew. Null without a rate for credits. */
  deltaUsd?: number | null;
  /** Usage for which no cost was recorded, and which `costUsd` therefore lacks. */
  unstamped: { rows: number; credits: number };
  verdict: 'covered' | 'shortfall' | 'unproven' | 'idle';
  costUsd: number;
  drawnCredits: number;
}

export interface FinanceOverview {
  /** The window, in UTC. The chart has a bar for each month when `bucket` is "month", else for each day. */
  range: { from: string; to: string; bucket: string };
  /** When the first cost was recorded. Null while there is none. */
  costTrackingSince?: string | null;
  kpis: FinanceKpis;
  /** In any order. A bucket in which nothing moved may be missing. */
  series: { bucket: string; revenueByCurrency: ByCurrency; costUsd: number }[];
  costByCategory: { category: string; usd: number }[];
  costByFeature: { feature?: string | null; usd: number }[];
  topSpenders: (LedgerEntity & { costUsd: number; revenueByCurrency: ByCurrency })[];
  integrity: FinanceIntegrity;
  /** Null where no credits are sold. */
  drawnVsCost?: DrawnVsCostBlock | null;
}
