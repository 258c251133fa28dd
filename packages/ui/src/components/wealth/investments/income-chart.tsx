import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { barAxis, moneyTickFormat, tickDecimals } from '@orvelle/app-core/wealth/chart-axis.ts';
import { formatMoney, formatPercent } from '@orvelle/app-core/wealth/format.ts';
import { moneyBars, shareBars } from '@orvelle/app-core/wealth/investments.ts';
import { dec } from '@orvelle/wealth/decimal.ts';
import type { ReceivedIncome } from '@orvelle/wealth/wire/investments.ts';
import { lazy, Suspense } from 'react';
import type { ChartMode } from '../charts/chart-mode.ts';
import { CurveSkeleton } from '../charts/curve.tsx';
import { TitledCard } from '../frame/titled-card.tsx';
import { useMoneyOptions } from '../use-money-options.ts';

// No figure should wait for the chart library.
const IncomePlot = lazy(async () => ({ default: (await import('./income-plot.tsx')).IncomePlot }));

interface IncomeChartProps extends ReceivedIncome {
  baseCurrency: string;
  mode?: ChartMode;
}

export function IncomeChart(props: IncomeChartProps) {
  const { points, droppedEvents } = props;
  const t = useTranslations();
  const hasDropped = droppedEvents > 0;
  return (
    <TitledCard title={t('wealth.investments.income_title')} className="figures gap-3">
      {points.some(({ amount }) => dec(amount).gt(0)) ? (
        <IncomeBars {...props} />
      ) : (
        <p className="text-muted-foreground">
          {t(hasDropped ? 'wealth.investments.income_none_counted' : 'wealth.investments.income_empty')}
        </p>
      )}
      {hasDropped && (
        <p className="mt-1 text-warning">
          {t('wealth.investments.income_dropped', { count: droppedEvents })}
        </p>
      )}
    </TitledCard>
  );
}

function IncomeBars({ points, total, events, baseCurrency, mode = 'MONEY' }: IncomeChartProps) {
  const t = useTranslations();
  const options = useMoneyOptions();
  const { locale } = options;
  const isMoney = mode === 'MONEY';
  const bars = isMoney ? moneyBars(points, baseCurrency, options) : shareBars(points, total, locale);
  const axis = isMoney ? barAxis(bars) : barAxis(bars, 100);
  const formatTick = isMoney
    ? moneyTickFormat(axis, baseCurrency, options)
    : (tick: number) => formatPercent(tick, { locale, maximumFractionDigits: tickDecimals(axis.step) });
  return (
    <>
      <div className="h-55 md:h-70">
        <Suspense fallback={<CurveSkeleton />}>
          <IncomePlot name={t('wealth.investments.income_title')} {...{ bars, axis, formatTick }} />
        </Suspense>
      </div>
      <p className="mt-3 text-muted-foreground">
        {t('wealth.investments.income_basis', {
          total: formatMoney(total, baseCurrency, options),
          count: events,
        })}
      </p>
    </>
  );
}
