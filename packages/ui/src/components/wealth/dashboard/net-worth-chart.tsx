import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import {
  formatIndexTick,
  INDEX_BASE,
  moneyAxis,
  moneyTickFormat,
  niceAxis,
} from '@orvelle/app-core/wealth/chart-axis.ts';
import { netWorthCurve } from '@orvelle/app-core/wealth/net-worth-curve.ts';
import { dec } from '@orvelle/wealth/decimal.ts';
import type { NetWorthSeries } from '@orvelle/wealth/wire/dashboard.ts';
import { useMemo } from 'react';
import { ChartNotice } from '../charts/chart-card.tsx';
import type { ChartMode } from '../charts/chart-mode.ts';
import { Curve } from '../charts/curve.tsx';
import { useMoneyOptions } from '../use-money-options.ts';

/** A range only limits how far back the chart reaches: a single day draws too. */
const MINIMUM_POINTS = 1;

interface NetWorthChartProps {
  series: NetWorthSeries;
  baseCurrency: string;
  mode: ChartMode;
}

export function NetWorthChart({ series, baseCurrency, mode }: NetWorthChartProps) {
  const t = useTranslations();
  const options = useMoneyOptions();

  const plot = useMemo(() => {
    const isIndexed = mode === 'INDEX';
    const points = netWorthCurve(series, baseCurrency, options, t).map((point) => ({
      date: point.date,
      value: isIndexed ? point.index : point.value,
      label: isIndexed ? point.indexLabel : point.label,
      isMarked: point.firstRecorded !== null,
      note: point.firstRecorded,
    }));
    const values = points.map(({ value }) => value);
    const axis = isIndexed ? niceAxis(values, { origin: INDEX_BASE }) : moneyAxis(values);
    const formatTick = isIndexed
      ? (tick: number) => formatIndexTick(tick, { locale: options.locale, step: axis.step })
      : moneyTickFormat(axis, baseCurrency, options);
    return { points, axis, formatTick };
  }, [series, baseCurrency, mode, options, t]);

  if (plot.points.length < MINIMUM_POINTS) {
    // Someone who owes more than they own has recorded values, and would wait for a line without being told
    // why there is none.
    const isInDebt = series.points.some(({ netWorth }) => netWorth != null && dec(netWorth).lt(0));
    return (
      <ChartNotice
        title={t('wealth.dashboard.history_empty')}
        description={isInDebt ? t('wealth.dashboard.history_empty_in_debt') : undefined}
      />
    );
  }
  return <Curve name={t('wealth.dashboard.net_worth')} {...plot} />;
}
