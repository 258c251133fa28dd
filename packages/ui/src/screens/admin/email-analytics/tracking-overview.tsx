import { useAdminEmailAnalytics } from '@orvelle/app-core/admin/emails.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { summarize, type TemplateSummary, toRateSeries } from '@orvelle/utils/email-cohorts.ts';
import type { EmailSeriesPoint } from '@orvelle/utils/email-records.ts';
import { Mail } from 'lucide-react';
import { useMemo, useState } from 'react';
import { EmptyState } from '../../../components/ui/empty-state.tsx';
import { FailureCard } from '../../../components/ui/failure-card.tsx';
import { Skeleton } from '../../../components/ui/skeleton.tsx';
import { SectionCard } from '../../_shared/section-card.tsx';
import { PanelSection, StatNote } from '../dashboard/panel.tsx';
import { PeriodTabs } from '../period-tabs.tsx';
import { RetryButton } from '../plain-list.tsx';
import { useLoadFailedToast } from '../use-load-failed-toast.ts';
import { ALL, FilterSelect } from './email-controls.tsx';
import { labelForTemplate, percentFormatter, useEmailT } from './email-format.ts';
import { RateChart } from './rate-chart.tsx';

const PERIOD_DAYS = { '90d': 90, '30d': 30, '7d': 7 };
const PERIODS = ['90d', '30d', '7d'] as const;
const DEFINITIONS = ['views', 'open_rate', 'click_rate', 'click_to_open'] as const;

interface Tracked {
  /** Whether the provider reports deliveries, so that their count means something. */
  deliveryTracked: boolean;
}

export function EmailTrackingOverview({ startDate, deliveryTracked }: Tracked & { startDate: string }) {
  const t = useTranslations('screens.admin');
  const { analytics, isFailed, refetch } = useAdminEmailAnalytics(startDate);
  useLoadFailedToast(isFailed);
  if (isFailed)
    return <FailureCard title={t('toasts.load_failed')} action={<RetryButton onRetry={refetch} />} />;
  if (!analytics) return <Skeleton aria-busy className="h-56 rounded-2xl" />;
  if (analytics.series.length === 0) return <NoEmails />;
  return <Cohorts series={analytics.series} deliveryTracked={deliveryTracked} />;
}

function NoEmails() {
  const t = useEmailT();
  return <EmptyState icon={Mail} title={t('empty_title')} description={t('empty_description')} />;
}

function Cohorts({ series, deliveryTracked }: Tracked & { series: EmailSeriesPoint[] }) {
  const t = useEmailT();
  const [period, setPeriod] = useState<(typeof PERIODS)[number]>('90d');
  const [template, setTemplate] = useState(ALL);
  const options = useMemo(
    () =>
      [...new Set(series.map((point) => point.template))].map((value) => ({
        value,
        label: labelForTemplate(t, value),
      })),
    [series, t],
  );
  const { summaries, rates } = useMemo(() => {
    const now = new Date();
    const cutoff = now.setDate(now.getDate() - PERIOD_DAYS[period]);
    const shown = series.filter(
      (point) => Date.parse(point.date) >= cutoff && (template === ALL || point.template === template),
    );
    return { summaries: summarize(shown), rates: toRateSeries(shown) };
  }, [series, period, template]);

  return (
    <>
      <div className="flex flex-wrap items-center justify-between gap-3 border-t pt-6">
        <FilterSelect
          label={t('log.columns.template')}
          allLabel={t('all_templates')}
          options={options}
          value={template}
          onChange={setTemplate}
        />
        <PeriodTabs
          periods={PERIODS}
          value={period}
          labelOf={(each) => t(`period_${each}`)}
          onChange={setPeriod}
        />
      </div>
      {summaries.length === 0 ? (
        <NoEmails />
      ) : (
        <>
          <div className="grid gap-4 @min-[720px]/main:grid-cols-2 @min-[1100px]/main:grid-cols-3">
            {summaries.map((summary) => (
              <TemplateSummaryCard key={summary.template} {...summary} deliveryTracked={deliveryTracked} />
            ))}
          </div>
          <MetricDefinitions />
          {rates.length > 0 && <RateChart rates={rates} />}
        </>
      )}
    </>
  );
}

function TemplateSummaryCard({ deliveryTracked, ...summary }: TemplateSummary & Tracked) {
  const t = useEmailT();
  const { sent, delivered, views, uniqueOpens, uniqueClicks } = summary;
  const percent = percentFormatter.format;
  const counts = (count: number, total: number) =>
    t('count_of_total', { count: count.toLocaleString(), total: total.toLocaleString() });

  return (
    <SectionCard
      title={labelForTemplate(t, summary.template)}
      description={t(deliveryTracked ? 'sent_delivered' : 'sent_delivery_not_tracked', {
        sent: sent.toLocaleString(),
        delivered: delivered.toLocaleString(),
      })}
      className="figures min-w-0 wrap-anywhere"
    >
      {summary.tracked ? (
        <>
          <dl className="grid grid-cols-3 gap-3">
            <SummaryStat label={t('views')} value={views.toLocaleString()} />
            <SummaryStat
              label={t('chart_label_opens')}
              value={percent(summary.openRate)}
              counts={counts(uniqueOpens, sent)}
            />
            <SummaryStat
              label={t('chart_label_clicks')}
              value={percent(summary.clickRate)}
              counts={counts(uniqueClicks, sent)}
            />
          </dl>
          <StatNote>
            {t('click_to_open', { rate: percent(summary.clickToOpenRate) })}{' '}
            {counts(uniqueClicks, uniqueOpens)}
          </StatNote>
        </>
      ) : (
        <StatNote>{t('engagement_not_tracked')}</StatNote>
      )}
    </SectionCard>
  );
}

function SummaryStat({ label, value, counts }: { label: string; value: string; counts?: string }) {
  return (
    <div>
      <dt className="text-xs text-muted-foreground">{label}</dt>
      <dd className="text-xl font-semibold">{value}</dd>
      {counts && <dd className="text-xs text-muted-foreground">{counts}</dd>}
    </div>
  );
}

function MetricDefinitions() {
  const t = useEmailT();
  return (
    <PanelSection title={t('definitions.title')} className="max-w-3xl text-muted-foreground">
      <ul className="flex list-disc flex-col gap-1 pl-4">
        {DEFINITIONS.map((name) => (
          <li key={name}>{t(`definitions.${name}`)}</li>
        ))}
      </ul>
      <p>{t('definitions.scope')}</p>
    </PanelSection>
  );
}
