import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { spendingInBuild } from '@orvelle/config/bank-access.ts';
import { Skeleton } from '../../ui/skeleton.tsx';
import { ChartCard } from '../charts/chart-card.tsx';
import { CurveSkeleton } from '../charts/curve.tsx';
import { SummaryLinkSkeleton } from '../figures/summary-link.tsx';
import { AddHoldingActions } from '../frame/add-holding-actions.tsx';
import { RULED_LIST, TitledCard } from '../frame/titled-card.tsx';
import { useMoneyOut } from '../spending/spending-dashboard-card.tsx';
import { RingSkeleton } from './allocation/allocation-ring.tsx';
import {
  DASHBOARD_COLUMN,
  HERO_ACTIONS,
  HISTORY_HEIGHT,
  ROW_PAIR,
  SUMMARY_LINES,
} from './dashboard-layout.ts';
import { MAX_ROWS } from './needs-you/needs-you-card.tsx';
import { HeroFrame } from './net-worth-hero.tsx';

export function DashboardSkeleton() {
  const t = useTranslations();
  // Asked along with the figures: whoever has no spending would see the chart move up once more after they came.
  useMoneyOut();
  return (
    <div aria-busy data-slot="dashboard-skeleton" className={DASHBOARD_COLUMN}>
      <HeroFrame
        // Narrower than most figures. A wider bar could push the buttons below it, until the figure came.
        figure={<Skeleton className="my-1 h-8 w-50 max-w-full sm:h-10" />}
        action={<AddHoldingActions className={HERO_ACTIONS} />}
      >
        <Skeleton className="my-0.5 h-4 w-44" />
      </HeroFrame>
      <div className={SUMMARY_LINES}>
        <SummaryLinkSkeleton />
        {spendingInBuild() && <SummaryLinkSkeleton />}
      </div>
      <ChartCard
        title={t('wealth.dashboard.history_title')}
        // As wide as the change and the two switches, which take a second line in a narrow card.
        badge={<Skeleton className="h-6 w-34 rounded-full" />}
        controls={
          <>
            <Skeleton className="h-8 w-17" />
            <Skeleton className="h-8 w-54" />
          </>
        }
        bodyClassName={HISTORY_HEIGHT}
      >
        <CurveSkeleton />
      </ChartCard>
      <div className={ROW_PAIR}>
        <TitledCard title={t('wealth.dashboard.allocation')}>
          <div className="m-auto size-45">
            <RingSkeleton />
          </div>
        </TitledCard>
        <NeedsYouSkeleton />
      </div>
    </div>
  );
}

export function NeedsYouSkeleton() {
  const t = useTranslations();
  return (
    <TitledCard title={t('wealth.dashboard.needs_you')}>
      <div aria-busy className={RULED_LIST}>
        {Array.from({ length: MAX_ROWS }, (_, row) => (
          <div key={row} className="flex flex-col">
            <Skeleton className="my-0.5 h-4 w-2/3" />
            <Skeleton className="my-0.5 h-4 w-1/2" />
          </div>
        ))}
      </div>
    </TitledCard>
  );
}
