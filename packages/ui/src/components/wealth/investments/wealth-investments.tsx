import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { InvestmentsSummary } from '@orvelle/wealth/wire/investments.ts';
import { ChartFailure } from '../charts/chart-card.tsx';
import { useChartMode } from '../charts/chart-mode.ts';
import { ChartModeSwitch } from '../charts/chart-mode-switch.tsx';
import { RangeSwitch } from '../charts/range-switch.tsx';
import { CachedFiguresNote } from '../figures/cached-figures-note.tsx';
import { TitledCard } from '../frame/titled-card.tsx';
import { ReadFailedCard } from '../reads/read-failed-card.tsx';
import { RefreshFailedNote } from '../reads/refresh-failed-note.tsx';
import { BySectionCard } from './by-section-card.tsx';
import { ContributionsCard } from './contributions-card.tsx';
import { IncomeChart } from './income-chart.tsx';
import { IncomeHero } from './income-hero.tsx';
import { CARD_ROW, INVESTMENTS_COLUMN } from './investments-layout.ts';
import { InvestmentsSkeleton } from './investments-skeleton.tsx';
import { NeedsRateCard } from './needs-rate-card.tsx';
import { NoInvestments } from './no-investments.tsx';
import { type Investments, useInvestments } from './use-investments.ts';

export function WealthInvestmentsScreen({ initial }: { initial?: InvestmentsSummary }) {
  return <WealthInvestments investments={useInvestments(initial)} />;
}

/** The income that the stated rates promise, and the income that came. The two are never added up. */
function WealthInvestments({ investments }: { investments: Investments }) {
  const { data, rangeError, isLoading, cachedAsOf, refresh } = investments;
  const t = useTranslations();
  const { mode, setMode } = useChartMode();

  if (!data && !investments.hasLoadedOnce) return <InvestmentsSkeleton />;
  if (!data) return <ReadFailedCard onRetry={refresh} isRetrying={isLoading} />;
  if (!data.hasInvestments) return <NoInvestments />;

  const { baseCurrency } = data;
  return (
    <div className={INVESTMENTS_COLUMN}>
      {investments.refreshFailed && (
        <RefreshFailedNote onRetry={rangeError ? null : refresh} isRetrying={isLoading} />
      )}
      {cachedAsOf && <CachedFiguresNote savedAt={cachedAsOf} onRetry={refresh} isRetrying={isLoading} />}
      <IncomeHero summary={data} />
      <div className="-mb-3 flex flex-wrap justify-end gap-2 @max-[30rem]/main:**:data-[slot=tabs-trigger]:px-1.5">
        <ChartModeSwitch mode={mode} onModeChange={setMode} />
        <RangeSwitch range={investments.range} onRangeChange={investments.setRange} />
      </div>
      {rangeError ? (
        <TitledCard title={t('wealth.investments.income_title')}>
          <ChartFailure error={rangeError} {...{ isLoading, refresh }} />
        </TitledCard>
      ) : (
        <IncomeChart {...data.income} baseCurrency={baseCurrency} mode={mode} />
      )}
      <div className={CARD_ROW}>
        <BySectionCard sections={data.bySection} baseCurrency={baseCurrency} range={data.range} />
        {!rangeError && <ContributionsCard split={data.contributions} baseCurrency={baseCurrency} />}
        <NeedsRateCard holdings={data.needsRate} baseCurrency={baseCurrency} />
      </div>
    </div>
  );
}
