import type { FinanceKpis } from '@orvelle/app-core/admin/finance-overview.ts';
import { Skeleton } from '../../../components/ui/skeleton.tsx';
import { useFinanceT } from './finance-t.ts';
import {
  formatCostAmount,
  formatCount,
  formatCurrencyAmount,
  formatSignedPercent,
  formatUtcDate,
  formatWholePercent,
} from './format.ts';
import { activeCurrencies, type CostWindow, precedesCostTracking, readProfit } from './money-rules.ts';
import { NOT_MEASURED, Panel, StatNote, StatValue } from './panel.tsx';

const KPI_GRID = 'grid gap-6 @min-[400px]/main:grid-cols-2 @min-[880px]/main:grid-cols-4';
const KPI_PLACEHOLDERS = ['revenue', 'cost', 'profit', 'customers'];

type KpiProps = CostWindow & { kpis: FinanceKpis };

export function KpiCards({ baseCurrency, ...props }: KpiProps & { baseCurrency: string }) {
  const t = useFinanceT();
  const { revenue, newPayingCustomers } = props.kpis;
  const earned = revenue.byCurrency[baseCurrency] ?? 0;
  return (
    <div className={KPI_GRID}>
      <Panel compact title={t('kpi_revenue')} hint={t('kpi_revenue_hint')}>
        <Headline text={formatCurrencyAmount(earned, baseCurrency)} />
        {activeCurrencies(revenue.byCurrency, baseCurrency).map((code) => (
          <StatNote key={code}>{formatCurrencyAmount(revenue.byCurrency[code]!, code)}</StatNote>
        ))}
        <Delta value={earned} prior={revenue.prior[baseCurrency] ?? 0} currency={baseCurrency} />
      </Panel>
      <CostCard {...props} />
      <ProfitCard {...props} />
      <Panel compact title={t('kpi_new_customers')} hint={t('kpi_new_customers_hint')}>
        <Headline text={formatCount(newPayingCustomers.value)} />
        <Delta {...newPayingCustomers} />
      </Panel>
    </div>
  );
}

function CostCard({ kpis, costTrackingSince, rangeFrom }: KpiProps) {
  const t = useFinanceT();
  if (costTrackingSince === null)
    return (
      <Panel compact title={t('kpi_cost')} hint={t('kpi_cost_none_hint')}>
        <Headline text={null} />
        <StatNote>{t('kpi_cost_none')}</StatNote>
      </Panel>
    );
  return (
    <Panel compact title={t('kpi_cost')} hint={t('kpi_cost_hint')}>
      <Headline text={formatCostAmount(kpis.costUsd.value)} />
      {precedesCostTracking(rangeFrom, costTrackingSince) ? (
        <StatNote>{t('cost_since', { date: formatUtcDate(costTrackingSince) })}</StatNote>
      ) : (
        <Delta {...kpis.costUsd} currency="USD" />
      )}
    </Panel>
  );
}

function ProfitCard({ kpis, ...window }: KpiProps) {
  const t = useFinanceT();
  const { usd, costPartlyRecorded, excludedCurrencies, noRevenue } = readProfit(kpis, window);
  const isPartial = excludedCurrencies.length > 0;
  const hints = [
    t(usd === null ? 'kpi_profit_none_hint' : 'kpi_profit_hint'),
    costPartlyRecorded && t('kpi_profit_partial_hint'),
    isPartial && t('kpi_profit_usd_only_hint', { currencies: excludedCurrencies.join(', ') }),
  ];

  function figure() {
    if (usd === null) return null;
    return usd < 0 ? t('kpi_profit_loss', { amount: formatCostAmount(-usd) }) : formatCostAmount(usd);
  }

  function note() {
    if (window.costTrackingSince === null) return t('kpi_profit_none');
    if (costPartlyRecorded) return t('cost_since', { date: formatUtcDate(window.costTrackingSince) });
    if (isPartial) return t('kpi_profit_usd_only');
    if (noRevenue) return t('kpi_profit_no_revenue');
    if (kpis.marginPercent == null) return null;
    return t('kpi_profit_kept', { percent: formatWholePercent(kpis.marginPercent) });
  }

  return (
    <Panel compact title={t('kpi_profit')} hint={hints.filter(Boolean).join(' ')}>
      <Headline text={figure()} />
      <StatNote className="empty:hidden">{note()}</StatNote>
    </Panel>
  );
}

/** The card's main figure. Its cents are less prominent, unless there is nothing but cents. */
function Headline({ text }: { text: string | null }) {
  const [whole, cents, rest] = (text ?? NOT_MEASURED).split(/(?<=[1-9][\d,]*)(\.\d+)/);
  return (
    <StatValue muted={text === null} className="text-hero-sm">
      {whole}
      {cents && <span className="text-muted-foreground">{cents}</span>}
      {rest}
    </StatValue>
  );
}

/** The change has no colour, because growth is good news for revenue and bad news for cost. */
function Delta({ value, prior, currency }: { value: number; prior: number; currency?: string }) {
  const t = useFinanceT();
  const change = value - prior;
  if (prior === 0 && change === 0) return null;
  const signed = { signed: true };
  const plain = currency ? formatCurrencyAmount(change, currency, signed) : formatCount(change, signed);
  return (
    <StatNote>
      <span className="font-medium text-foreground">
        {prior === 0 ? plain : formatSignedPercent(change / Math.abs(prior))}
      </span>{' '}
      {t('delta_vs_prior')}
    </StatNote>
  );
}

export function FiguresSkeleton() {
  return (
    <div aria-busy className="flex flex-col gap-6">
      <div className={KPI_GRID}>
        {KPI_PLACEHOLDERS.map((key) => (
          <Skeleton key={key} className="h-24" />
        ))}
      </div>
      <Skeleton className="h-104 rounded-2xl" />
    </div>
  );
}
