import type { BillingSnapshot } from '@orvelle/app-core/billing/use-billing.ts';
import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import {
  canSpendCredits,
  creditsDisplayModel,
  type PlanCredits,
  planCreditsReset,
} from '@orvelle/app-core/sidebar/credits-model.ts';
import { formatDated } from '@orvelle/app-core/wealth/format.ts';
import { pricingConfig } from '@orvelle/config/pricing.ts';
import { Button } from '@orvelle/ui/components/ui/button.tsx';
import { Skeleton } from '@orvelle/ui/components/ui/skeleton.tsx';
import { useHoldsPlace } from '@orvelle/ui/components/wealth/reads/use-holds-place.ts';
import { cx } from '@orvelle/ui/lib/cx.ts';
import { creditBalanceTone, formatCreditBalance } from '@orvelle/utils/helpers/credits.ts';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useBilling } from '../../hooks/use-billing.ts';
import { openBilling } from '../../lib/billing.ts';

/** Reads the balance even where none is shown, since that read notices when the session has ended. */
export function CreditsDisplay() {
  const billing = useBilling();
  const hasLoadedOnce = !billing.isLoading;
  const holdsResetPlace = useHoldsPlace(
    'balance-reset',
    { data: billing.credits, hasLoadedOnce },
    planCreditsReset(billing) !== null,
  );
  // Where there turns out to be no line about the plan's credits, its place still stays free until the next
  // start. Otherwise the menu above would move down.
  const [keepsResetPlace] = useState(holdsResetPlace);
  return canSpendCredits() ? <CreditsPill {...billing} holdsResetPlace={keepsResetPlace} /> : null;
}

/** The line about the plan's credits. Very low windows hide it, to keep the end of the menu in sight. */
const RESET_LINE = 'px-2.5 pb-1 lowest:hidden';

export function CreditsPill({
  isLoading,
  credits,
  holdsResetPlace = false,
  ...plan
}: Pick<BillingSnapshot, 'isLoading' | 'credits'> & PlanCredits & { holdsResetPlace?: boolean }) {
  const t = useTranslations();
  // Null means that the balance is withheld, not that it is empty.
  if (credits === null && !isLoading) return null;

  const balance = isLoading ? null : credits;
  const { toneClass, hintKey, buttonVariant } = creditsDisplayModel(
    balance === null ? 'ok' : creditBalanceTone(balance, pricingConfig.credits.grant),
  );
  const hint = hintKey ? t(hintKey) : undefined;
  return (
    <div className="rail:hidden">
      <div className="flex items-center">
        <Button
          variant="ghost"
          title={hint}
          onClick={openBilling}
          className="h-7 min-w-0 flex-1 justify-between pr-1 pl-2.5"
        >
          <span className="text-xs font-normal">{t('sidebar.credits')}</span>{' '}
          {balance === null ? (
            <Skeleton className="h-3.5 w-11" />
          ) : (
            <span className={cx('figures text-nav font-semibold', toneClass)}>
              {formatCreditBalance(balance)}
            </span>
          )}
          {hint && <span className="sr-only"> {hint}</span>}
        </Button>
        <Button
          variant={buttonVariant === 'secondary' ? 'ghost' : buttonVariant} // no background in the sidebar
          size="icon"
          className="size-7"
          aria-label={t('sidebar.buy_credits')}
          onClick={openBilling}
        >
          <Plus />
        </Button>
      </div>
      {!isLoading && planCreditsReset(plan) ? (
        <PlanCreditsReset {...plan} className={RESET_LINE} />
      ) : (
        holdsResetPlace && (
          <div className={cx('flex h-5', RESET_LINE)}>
            {isLoading && <Skeleton className="my-0.5 h-3 w-36" />}
          </div>
        )
      )}
    </div>
  );
}

export function PlanCreditsReset({ className, ...plan }: PlanCredits & { className?: string }) {
  const t = useTranslations('wealth.plan');
  const { locale } = useLocale();
  const reset = planCreditsReset(plan);
  if (!reset) return null;
  const date = formatDated(reset.date.toISOString().slice(0, 10), 'DAY', { locale, unknownLabel: '' });
  return (
    <p className={cx('figures text-xs text-muted-foreground', className)}>
      {t('credits_reset', { count: reset.count, date })}
    </p>
  );
}
