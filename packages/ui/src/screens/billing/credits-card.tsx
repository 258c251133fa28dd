import { customPurchaseEnabled } from '@orvelle/app-core/billing/billing-switches.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { Read } from '@orvelle/app-core/query/use-read.ts';
import { creditsDisplayModel } from '@orvelle/app-core/sidebar/credits-model.ts';
import { pricingConfig } from '@orvelle/config/pricing.ts';
import { creditBalanceTone, formatCreditBalance } from '@orvelle/utils/helpers/credits.ts';
import { Plus, RefreshCw } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { Badge } from '../../components/ui/badge.tsx';
import { Button } from '../../components/ui/button.tsx';
import { Skeleton } from '../../components/ui/skeleton.tsx';
import { ReadFailedCard } from '../../components/wealth/reads/read-failed-card.tsx';
import { RefreshFailedNote } from '../../components/wealth/reads/refresh-failed-note.tsx';
import { cx } from '../../lib/cx.ts';

interface CreditsCardProps {
  /** A balance that is not known is never drawn as an empty one. */
  balance: Read<{ credits: number | null } | null>;
  autoTopUpEnabled?: boolean;
  onBuyCredits(): void;
  detail?: ReactNode;
  notice?: string;
}

export function CreditsCard(props: CreditsCardProps) {
  const { data, error, isLoading, refresh } = props.balance;
  const title = useTranslations('screens.billing')('load_failed');
  const retry = { onRetry: refresh, isRetrying: isLoading };
  if (error && !data) return <ReadFailedCard title={title} {...retry} />;
  return (
    <>
      {error && <RefreshFailedNote className="mb-4" {...retry} />}
      <Balance {...props} credits={data?.credits ?? null} />
    </>
  );
}

function Balance(props: CreditsCardProps & { credits: number | null }) {
  const { credits, autoTopUpEnabled, onBuyCredits, detail, notice } = props;
  const t = useTranslations();
  const labelId = useId();
  const tone = credits === null ? 'ok' : creditBalanceTone(credits, pricingConfig.credits.grant);
  const { toneClass, hintKey } = creditsDisplayModel(tone);

  return (
    <section aria-labelledby={labelId} className="flex flex-col gap-1 pt-2">
      <div className="flex h-6 items-center gap-2.5">
        <span id={labelId} className="text-muted-foreground">
          {t('screens.billing.credits_label')}
        </span>
        {autoTopUpEnabled && (
          <Badge variant="secondary">
            <RefreshCw aria-hidden />
            {t('screens.billing.auto_topup_active')}
          </Badge>
        )}
      </div>
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2">
        <div className="flex flex-wrap items-baseline gap-x-2 text-hero">
          {credits !== null ? (
            <>
              <span className={cx('figures font-semibold tracking-[-0.025em]', toneClass)}>
                {formatCreditBalance(credits)}
              </span>{' '}
              <span className="text-base text-muted-foreground">
                {t('screens.billing.credits_available')}
              </span>
            </>
          ) : props.balance.isLoading ? (
            <Skeleton className="h-lh w-48" />
          ) : (
            <span className="font-semibold tracking-[-0.025em] text-muted-foreground">
              {t('wealth.date.unknown')}
            </span>
          )}
        </div>
        {customPurchaseEnabled && (
          <Button variant="outline" className="min-w-30" onClick={() => onBuyCredits()}>
            <Plus />
            {t('screens.billing.buy_credits')}
          </Button>
        )}
      </div>
      {hintKey && <p className="font-medium">{t(hintKey)}</p>}
      {detail}
      {notice && <p className="mt-2 text-xs text-muted-foreground">{notice}</p>}
    </section>
  );
}
