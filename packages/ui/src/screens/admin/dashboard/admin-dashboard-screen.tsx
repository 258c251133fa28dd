import { useAdminFinance } from '@orvelle/app-core/admin/finance.ts';
import {
  FINANCE_RANGES,
  type FinanceOverview,
  type FinanceRange,
} from '@orvelle/app-core/admin/finance-overview.ts';
import { config } from '@orvelle/config/app-config.ts';
import { pricingConfig } from '@orvelle/config/pricing.ts';
import { CircleAlert } from 'lucide-react';
import { useState } from 'react';
import { Alert, AlertDescription, AlertTitle } from '../../../components/ui/alert.tsx';
import { TryAgainButton } from '../../../components/ui/try-again-button.tsx';
import { cx } from '../../../lib/cx.ts';
import { AdminFrame, type AdminScreenProps } from '../admin-frame.tsx';
import { PeriodTabs } from '../period-tabs.tsx';
import { CostBreakdown, CostCutoverNotice, TopSpenders } from './cost-panels.tsx';
import { useFinanceT } from './finance-t.ts';
import { formatUtcDate } from './format.ts';
import { InfoTip } from './info-tip.tsx';
import { FiguresSkeleton, KpiCards } from './kpi-cards.tsx';
import { MoneyFlowChart } from './money-flow-chart.tsx';
import { MoneyHealth } from './money-health.tsx';

export function AdminDashboardScreen({ children }: AdminScreenProps) {
  const t = useFinanceT();
  const [range, setRange] = useState<FinanceRange>('30d');
  const { overview, isLoading, hasError, isStale, reload } = useAdminFinance(range);

  return (
    <AdminFrame chrome={children} title={t('title')} description={t('description')}>
      <div className="flex flex-wrap items-center justify-between gap-3 border-b pb-4">
        <PeriodTabs
          periods={FINANCE_RANGES}
          value={range}
          labelOf={(each) => t(`range_${each}`)}
          onChange={setRange}
        />
        {overview && <RangeNote {...overview} />}
      </div>
      {hasError && (
        <Alert variant="destructive">
          <CircleAlert aria-hidden />
          <AlertTitle>{t('load_error')}</AlertTitle>
          <AlertDescription>
            <TryAgainButton
              variant="outline"
              size="sm"
              className="mt-1 text-foreground"
              onClick={() => reload()}
            >
              {t('retry')}
            </TryAgainButton>
          </AlertDescription>
        </Alert>
      )}
      {overview ? (
        <div
          aria-busy={isLoading}
          className={cx('flex flex-col gap-6 transition-opacity', (isLoading || isStale) && 'opacity-60')}
        >
          <Figures {...overview} />
        </div>
      ) : (
        isLoading && <FiguresSkeleton />
      )}
    </AdminFrame>
  );
}

/**
 * Shows the dates that came with the figures. While another range loads the earlier figures stay, and must
 * not pass for those of the chosen range.
 */
function RangeNote({ range, costTrackingSince }: FinanceOverview) {
  const t = useFinanceT();
  const since = costTrackingSince && t('cost_since', { date: formatUtcDate(costTrackingSince) });
  return (
    <p className="figures flex items-center gap-1.5 text-muted-foreground">
      {t('range_note', { from: formatUtcDate(range.from), to: formatUtcDate(range.to) })}
      <InfoTip text={since ? `${t('utc_note')} ${since}` : t('utc_note')} />
    </p>
  );
}

function Figures({ range, kpis, costTrackingSince = null, ...overview }: FinanceOverview) {
  const money = { baseCurrency: config.currency.base, costTrackingSince };
  return (
    <>
      <KpiCards {...money} kpis={kpis} rangeFrom={range.from} />
      <MoneyFlowChart {...money} series={overview.series} window={range} />
      {costTrackingSince === null ? (
        <CostCutoverNotice />
      ) : (
        <div className="grid gap-6 @min-[880px]/main:grid-cols-2">
          <CostBreakdown costByCategory={overview.costByCategory} costByFeature={overview.costByFeature} />
          <TopSpenders spenders={overview.topSpenders} />
        </div>
      )}
      <MoneyHealth
        integrity={overview.integrity}
        drawnVsCost={overview.drawnVsCost}
        creditsOutstanding={kpis.creditsOutstanding}
        creditsSpentInRange={kpis.creditsSpentInRange}
        creditsPerUsd={pricingConfig.credits.creditsPerUsd}
      />
    </>
  );
}
