import type { ByCurrency, FinanceKpis, FinanceOverview } from '@orvelle/app-core/admin/finance-overview.ts';
import { dec } from '@orvelle/wealth/decimal.ts';

/** A negative amount counts: a window of refunds alone moved real money. */
export const activeCurrencies = (byCurrency: ByCurrency, exclude?: string) =>
  Object.keys(byCurrency)
    .filter((code) => byCurrency[code] !== 0 && code !== exclude)
    .sort();

/** Whether the cost from that instant on is only part of what was spent. The first tracked day counts as whole. */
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
  /** Earned in, and left out rather than converted. */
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

/** Exact. Differences that cancel out are still differences. */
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
  const { verdict, unstamped, deltaUsd } = drawnVsCost;
  if (verdict === 'shortfall') checks.push({ id: 'usage_costs_more' });
  if (unstamped.rows > 0) checks.push({ id: 'unmeasured_usage', count: unstamped.rows });
  if (deltaUsd === null) checks.push({ id: 'no_credit_rate' });
  return checks;
}
