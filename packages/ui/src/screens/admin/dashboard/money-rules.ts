import type { ByCurrency, FinanceKpis, FinanceOverview } from '@orvelle/app-core/admin/finance-overview.ts';
import { dec } from '@orvelle/wealth/decimal.ts';

/**
 * The currencies in which money moved. A negative amount counts, since a time with
 * nothing but refunds has one.
 */
export const activeCurrencies = (byCurrency: ByCurrency, exclude?: string) =>
  Object.keys(byCurrency)
    .filter((code) => byCurrency[code] !== 0 && code !== exclude)
    .sort();

/**
 * Whether the costs since that instant were recorded only in part. The first day of
 * recording counts as whole.
 */
export const precedesCostTracking = (instant: string, costTrackingSince: string | null) =>
  costTrackingSince === null || Date.parse(instant) < new Date(costTrackingSince).setUTCHours(0, 0, 0, 0);

export interface CostWindow {
  costTrackingSince: string | null;
  rangeFrom: string;
}

export interface ProfitReading {
  /** Null while no cost was ever recorded. */
  usd: number | null;
  costPartlyRecorded: boolean;
  /** Currencies that were earned in. They are left out, because nothing is converted. */
  excludedCurrencies: string[];
  noRevenue: boolean;
}

export function readProfit(kpis: FinanceKpis, { costTrackingSince, rangeFrom }: CostWindow): ProfitReading {
  const revenue = kpis.revenue.byCurrency.USD ?? 0;
  const isTracked = costTrackingSince !== null;
  return {
    usd: isTracked ? dec(revenue).minus(kpis.costUsd.value).toNumber() : null,
    costPartlyRecorded: isTracked && precedesCostTracking(rangeFrom, costTrackingSince),
    excludedCurrencies: activeCurrencies(kpis.revenue.byCurrency, 'USD'),
    noRevenue: revenue === 0,
  };
}

/** No difference is too small to count, and two that cancel each other out count as well. */
export const isLedgerBalanced = ({ ledgerDelta, mismatches }: FinanceOverview['integrity']) =>
  ledgerDelta === 0 && mismatches.length === 0;

interface MoneyCheck {
  id: 'unexplained_balances' | 'usage_costs_more' | 'unmeasured_usage' | 'no_credit_rate';
  count?: number;
}

export type MoneyFacts = Pick<FinanceOverview, 'integrity' | 'drawnVsCost'>;

export function collectMoneyChecks({ integrity, drawnVsCost }: MoneyFacts) {
  const checks: MoneyCheck[] = [];
  if (!isLedgerBalanced(integrity))
    checks.push({ id: 'unexplained_balances', count: integrity.mismatches.length });
  if (!drawnVsCost) return checks;
  const { verdict, unstamped, deltaUsd = null } = drawnVsCost;
  if (verdict === 'shortfall') checks.push({ id: 'usage_costs_more' });
  if (unstamped.rows > 0) checks.push({ id: 'unmeasured_usage', count: unstamped.rows });
  if (deltaUsd === null) checks.push({ id: 'no_credit_rate' });
  return checks;
}
