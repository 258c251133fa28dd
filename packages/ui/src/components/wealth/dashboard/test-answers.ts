// Answers of the service for the dashboard's tests.
import type { IncompleteItem, PortfolioSummary, RecentItem } from '@orvelle/wealth/wire/dashboard.ts';

export const TODAY = '2026-09-30';

export const summaryOf = (netWorth: string | null, more?: Partial<PortfolioSummary>): PortfolioSummary => ({
  asOf: TODAY,
  today: TODAY,
  baseCurrency: 'EUR',
  netWorth: { base: netWorth },
  counts: { holdings: 1 },
  growth: [],
  changeSuspended: false,
  restating: false,
  awaitingCurrencies: [],
  bySuperclass: {},
  bySuperclassLookthrough: {},
  byLiquidity: {},
  ...more,
});

export const seriesOf = (netWorth: string) => ({ points: [{ date: TODAY, netWorth }] });

export const needOf = (reason: IncompleteItem['reason'], more?: Partial<IncompleteItem>): IncompleteItem => ({
  holdingId: 'car',
  name: 'Car',
  reason,
  dueOn: '2026-09-27',
  side: 'ASSET',
  ...more,
});

export const recentOf = (id: string, more?: Partial<RecentItem>): RecentItem => ({
  id,
  kind: 'BUY',
  holdingId: 'fund',
  holdingName: 'Fund',
  side: 'ASSET',
  unit: null,
  quantityDelta: null,
  amount: null,
  occurredOn: '2026-09-04',
  precision: 'DAY',
  ...more,
});

export const refusal = (status = 500, body: unknown = {}) => Response.json(body, { status });
