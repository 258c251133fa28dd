import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatChange } from '@orvelle/app-core/wealth/format.ts';
import { changeRangeLabelKey } from '@orvelle/app-core/wealth/presentation.ts';
import type { PortfolioSummary } from '@orvelle/wealth/wire/dashboard.ts';
import { ChartCard, ChartFailure, RestatingNotice } from '../charts/chart-card.tsx';
import { type ChartMode, useChartMode } from '../charts/chart-mode.ts';
import { ChartModeSwitch } from '../charts/chart-mode-switch.tsx';
import { CurveSkeleton } from '../charts/curve.tsx';
import { RangeSwitch } from '../charts/range-switch.tsx';
import { ChangeChip } from '../figures/change-chip.tsx';
import { useMoneyOptions } from '../use-money-options.ts';
import { HISTORY_HEIGHT } from './dashboard-layout.ts';
import { NetWorthChart } from './net-worth-chart.tsx';
import type { Portfolio } from './use-portfolio.ts';

interface HistoryCardProps {
  portfolio: Portfolio;
  summary: PortfolioSummary;
}

export function HistoryCard({ portfolio, summary }: HistoryCardProps) {
  const t = useTranslations();
  const { mode, setMode } = useChartMode();
  return (
    <ChartCard
      title={t('wealth.dashboard.history_title')}
      badge={<RangeChange portfolio={portfolio} summary={summary} />}
      controls={
        <>
          <ChartModeSwitch mode={mode} onModeChange={setMode} />
          <RangeSwitch range={portfolio.range} onRangeChange={portfolio.setRange} />
        </>
      }
      bodyClassName={HISTORY_HEIGHT}
    >
      <History portfolio={portfolio} summary={summary} mode={mode} />
    </ChartCard>
  );
}

function RangeChange({ portfolio: { range, changeFor }, summary }: HistoryCardProps) {
  const t = useTranslations();
  const options = useMoneyOptions();
  if (summary.changeSuspended)
    return <ChangeChip change={null} pendingLabel={t('wealth.dashboard.change_suspended')} />;
  const change = formatChange({ ...changeFor(range), currency: summary.baseCurrency }, options);
  return <ChangeChip change={change} rangeLabel={t(changeRangeLabelKey(range))} />;
}

/** A history that has not been read is not an empty one. */
function History({ portfolio, summary, mode }: HistoryCardProps & { mode: ChartMode }) {
  const { series, error, isLoading, refresh } = portfolio;
  if (summary.restating || series?.restating) return <RestatingNotice />;
  if (series) return <NetWorthChart series={series} baseCurrency={summary.baseCurrency} mode={mode} />;
  if (error === null) return <CurveSkeleton />;
  return <ChartFailure {...{ error, isLoading, refresh }} />;
}
