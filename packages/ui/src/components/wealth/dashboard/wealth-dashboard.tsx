import { allNeedsYouRows } from '@orvelle/app-core/wealth/needs-you-rows.ts';
import { knownAmounts } from '@orvelle/app-core/wealth/portfolio.ts';
import type { IncompleteAnswer, PortfolioSummary, RecentAnswer } from '@orvelle/wealth/wire/dashboard.ts';
import { RecentActivitySummary } from '../activity/recent-activity-summary.tsx';
import { CachedFiguresNote } from '../figures/cached-figures-note.tsx';
import { AddHoldingActions } from '../frame/add-holding-actions.tsx';
import { FirstRunGuide } from '../frame/first-run-guide.tsx';
import { ReadFailedCard } from '../reads/read-failed-card.tsx';
import { RefreshFailedNote } from '../reads/refresh-failed-note.tsx';
import { useHoldsPlace } from '../reads/use-holds-place.ts';
import type { WealthRead } from '../reads/use-wealth-read.ts';
import { SpendingDashboardCard } from '../spending/spending-dashboard-card.tsx';
import { AllocationCard } from './allocation/allocation-card.tsx';
import { DASHBOARD_COLUMN, HERO_ACTIONS, ROW_PAIR, ROW_SINGLE, SUMMARY_LINES } from './dashboard-layout.ts';
import { DashboardSkeleton, NeedsYouSkeleton } from './dashboard-skeleton.tsx';
import { useFirstRunChat, useFirstWriteToast } from './first-run.ts';
import { HistoryCard } from './history-card.tsx';
import { NeedsYouCard } from './needs-you/needs-you-card.tsx';
import { NetWorthHero } from './net-worth-hero.tsx';
import { PassiveIncomeLine } from './passive-income-line.tsx';
import type { Portfolio } from './use-portfolio.ts';

interface WealthDashboardProps {
  portfolio: Portfolio;
  incomplete: WealthRead<IncompleteAnswer>;
  recent: RecentAnswer | null;
  onRetry: () => unknown;
}

/** Draws one state of one workspace. */
export function WealthDashboard(props: WealthDashboardProps) {
  const { portfolio, onRetry } = props;
  const { data: summary, hasLoadedOnce, cachedAsOf } = portfolio;
  const isEmpty = summary?.counts.holdings === 0;
  const isConfirmedEmpty = summary && hasLoadedOnce && cachedAsOf === null ? isEmpty : null;
  useFirstRunChat(isConfirmedEmpty);
  useFirstWriteToast(isConfirmedEmpty);

  // Figures known from before are drawn at once. An emptiness is not: the first holding may have come since.
  if (!hasLoadedOnce && (!summary || isEmpty)) return <DashboardSkeleton />;
  if (!summary) return <LoadFailure {...props} />;
  return (
    <div className={DASHBOARD_COLUMN}>
      <StaleNote portfolio={portfolio} onRetry={onRetry} />
      {isEmpty ? <FirstRunGuide /> : <Sections {...props} summary={summary} />}
    </div>
  );
}

function LoadFailure({ portfolio, onRetry }: WealthDashboardProps) {
  return (
    <div className={DASHBOARD_COLUMN}>
      <AddHoldingActions className="self-end under-panel-button:mt-7" />
      <ReadFailedCard onRetry={onRetry} isRetrying={portfolio.isLoading} />
    </div>
  );
}

function StaleNote({ portfolio, onRetry }: Pick<WealthDashboardProps, 'portfolio' | 'onRetry'>) {
  const { cachedAsOf, refreshFailed, isLoading, series } = portfolio;
  const look = { isRetrying: isLoading, className: '-mb-2' };
  if (cachedAsOf !== null) return <CachedFiguresNote savedAt={cachedAsOf} onRetry={onRetry} {...look} />;
  return refreshFailed && <RefreshFailedNote onRetry={series && onRetry} {...look} />;
}

type SectionsProps = WealthDashboardProps & { summary: PortfolioSummary };

function Sections(props: SectionsProps) {
  const { portfolio, summary, recent } = props;
  const { netWorth, baseCurrency, asOf, awaitingCurrencies, passiveIncome } = summary;
  return (
    <>
      <NetWorthHero
        netWorth={netWorth.base}
        baseCurrency={baseCurrency}
        asOf={asOf}
        awaitingCurrencies={awaitingCurrencies}
        action={<AddHoldingActions className={HERO_ACTIONS} />}
      />
      <div className={SUMMARY_LINES}>
        {passiveIncome && <PassiveIncomeLine {...passiveIncome} currency={baseCurrency} />}
        <SpendingDashboardCard />
      </div>
      <HistoryCard portfolio={portfolio} summary={summary} />
      <CardRow {...props} />
      {recent && <RecentActivitySummary items={recent.items} baseCurrency={baseCurrency} />}
    </>
  );
}

/** The allocation, beside what needs the reader when anything does. */
function CardRow({ summary, incomplete }: SectionsProps) {
  const needs = incomplete.data ? allNeedsYouRows(incomplete.data) : [];
  const holdsPlace = useHoldsPlace('needs-you', incomplete, needs.length > 0);
  return (
    <div className={needs.length > 0 || holdsPlace ? ROW_PAIR : ROW_SINGLE}>
      <AllocationCard
        asHeld={knownAmounts(summary.bySuperclass)}
        lookThrough={knownAmounts(summary.bySuperclassLookthrough)}
        byLiquidity={knownAmounts(summary.byLiquidity)}
        baseCurrency={summary.baseCurrency}
        awaitingCurrencies={summary.awaitingCurrencies}
        hasHoldings
      />
      {holdsPlace && <NeedsYouSkeleton />}
      <NeedsYouCard rows={needs} today={incomplete.data?.today ?? summary.today} />
    </div>
  );
}
