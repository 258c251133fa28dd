import { customPurchaseEnabled } from '@orvelle/app-core/billing/billing-switches.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { creditsDisplayModel } from '@orvelle/app-core/sidebar/credits-model.ts';
import { pricingConfig } from '@orvelle/config/pricing.ts';
import { creditBalanceTone, formatCreditBalance } from '@orvelle/utils/helpers/credits.ts';
import { Plus, RefreshCw } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { Badge } from '../../components/ui/badge.tsx';
import { Button } from '../../components/ui/button.tsx';
import { cx } from '../../lib/cx.ts';
import { onFirstClick } from '../../lib/repeated-press.ts';

interface CreditsCardProps {
  /** Left out or null while it is not known, which is never drawn as an empty balance. */
  credits?: number | null;
  autoTopUpEnabled?: boolean;
  onBuyCredits(): void;
  detail?: ReactNode;
  notice?: string;
}

export function CreditsCard({ credits, autoTopUpEnabled, onBuyCredits, detail, notice }: CreditsCardProps) {
  const t = useTranslations();
  const labelId = useId();
  const balance = credits ?? Number.NaN;
  const tone = Number.isNaN(balance) ? 'ok' : creditBalanceTone(balance, pricingConfig.credits.grant);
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
        <p className="flex flex-wrap items-baseline gap-x-2">
          <span className={cx('figures text-hero font-semibold tracking-[-0.025em]', toneClass)}>
            {formatCreditBalance(balance)}
          </span>{' '}
          <span className="text-base text-muted-foreground">{t('screens.billing.credits_available')}</span>
        </p>
        {customPurchaseEnabled && (
          <Button variant="outline" className="min-w-30" onClick={onFirstClick(onBuyCredits)}>
            <Plus />
            {t('screens.billing.buy_credits')}
          </Button>
        )}
      </div>
      {hintKey && (
        <p className={cx('font-medium', tone === 'low' ? 'text-warning' : 'text-destructive')}>
          {t(hintKey)}
        </p>
      )}
      {detail}
      {notice && <p className="mt-2 text-xs text-muted-foreground">{notice}</p>}
    </section>
  );
}
