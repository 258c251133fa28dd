import { config } from '@orvelle/config/app-config.ts';
import { rate } from '@orvelle/utils/email-cohorts.ts';
import type { EmailDeliverability } from '@orvelle/utils/email-records.ts';
import { TriangleAlert } from 'lucide-react';
import { useId } from 'react';
import { Alert, AlertDescription, AlertTitle } from '../../../components/ui/alert.tsx';
import { Badge } from '../../../components/ui/badge.tsx';
import { Card } from '../../../components/ui/card.tsx';
import { Skeleton } from '../../../components/ui/skeleton.tsx';
import { cx } from '../../../lib/cx.ts';
import { NOT_MEASURED, StatNote, StatValue } from '../dashboard/panel.tsx';
import { type EmailT, rateFormatter, useEmailT } from './email-format.ts';

const BOUNCE_RISK = 0.02;
const COMPLAINT_RISK = 0.001;
const DELIVERABILITY_DOCS_URL = config.docs.enabled ? `${config.docs.url}/email-deliverability` : null;

export function EmailDeliverabilityCards({ totals }: { totals: EmailDeliverability | null }) {
  const t = useEmailT();
  const { sent = 0, delivered = 0, bounced = 0, complained = 0 } = totals ?? {};

  function share(count: number, fraction = 0, riskFrom = Number.POSITIVE_INFINITY) {
    if (totals && totals.tracking.status !== 'on')
      return { value: NOT_MEASURED, detail: t('deliverability.not_tracked') };
    return {
      value: totals && rateFormatter.format(fraction),
      detail: t('deliverability.of_sent', { count: count.toLocaleString(), total: sent.toLocaleString() }),
      atRisk: fraction >= riskFrom,
    };
  }

  return (
    <div className="flex flex-col gap-4">
      {totals && <EmailDeliveryTrackingNotice {...totals} />}
      <div className="grid grid-cols-2 gap-4 @min-[880px]/main:grid-cols-4">
        <DeliverabilityCard name="sent" value={totals && sent.toLocaleString()} detail={t('period_90d')} />
        <DeliverabilityCard name="delivered" {...share(delivered, rate(delivered, sent))} />
        <DeliverabilityCard name="bounce_rate" {...share(bounced, totals?.bounceRate, BOUNCE_RISK)} />
        <DeliverabilityCard
          name="complaint_rate"
          {...share(complained, totals?.complaintRate, COMPLAINT_RISK)}
        />
      </div>
      <p className="text-xs text-muted-foreground">{t('deliverability.hint')}</p>
    </div>
  );
}

interface DeliverabilityCardProps {
  name: 'sent' | 'delivered' | 'bounce_rate' | 'complaint_rate';
  /** Null while it loads. */
  value: string | null;
  detail?: string;
  atRisk?: boolean;
}

function DeliverabilityCard({ name, value, detail, atRisk }: DeliverabilityCardProps) {
  const t = useEmailT();
  const id = useId();
  return (
    <Card role="region" aria-labelledby={id} className={cx('gap-1 p-4', atRisk && 'ring-1 ring-destructive')}>
      <div className="flex min-h-6 flex-wrap items-center justify-between gap-x-2 text-muted-foreground">
        <h2 id={id}>{t(`deliverability.${name}`)}</h2>
        {atRisk && <Badge variant="destructive">{t('deliverability.at_risk')}</Badge>}
      </div>
      {value === null ? (
        <Skeleton className="h-7 w-20" />
      ) : (
        <StatValue muted={value === NOT_MEASURED}>{value}</StatValue>
      )}
      {detail && <StatNote className="text-foreground">{detail}</StatNote>}
      <StatNote className="text-xs">{t(`deliverability.${name}_help`)}</StatNote>
    </Card>
  );
}

function noticeOf(t: EmailT, { tracking, sent }: EmailDeliverability) {
  const { status, provider, eventsReceived, missing } = tracking;
  if (status === 'unsupported')
    return [t('tracking.unsupported_title'), t('tracking.unsupported_description')];
  if (status !== 'on')
    return [t('tracking.off_title'), t('tracking.off_description', { variables: missing.join(', ') })];
  if (eventsReceived || sent === 0) return [];
  return [t('tracking.no_events_title'), t(`tracking.no_events_${provider === 'resend' ? provider : 'ses'}`)];
}

function EmailDeliveryTrackingNotice(totals: EmailDeliverability) {
  const t = useEmailT();
  const [title, text] = noticeOf(t, totals);
  if (!title) return null;
  return (
    <Alert>
      <TriangleAlert aria-hidden className="text-warning" />
      <AlertTitle>{title}</AlertTitle>
      <AlertDescription className="prose-links">
        <p>{text}</p>
        {DELIVERABILITY_DOCS_URL && (
          <a href={DELIVERABILITY_DOCS_URL} target="_blank" rel="noreferrer">
            {t('tracking.docs_link')}
          </a>
        )}
      </AlertDescription>
    </Alert>
  );
}
