import {
  useAutoTopUpSettingsQuery,
  useBillingStatusQuery,
  useOwnBillingQuery,
} from '@orvelle/app-core/billing/billing-queries.ts';
import type { AutoTopUpSettings } from '@orvelle/app-core/billing/billing-reads.ts';
import {
  automationMinutesShown,
  autoTopUpFeatureEnabled,
  paymentEnabled,
} from '@orvelle/app-core/billing/billing-switches.ts';
import { useCheckoutReturn } from '@orvelle/app-core/billing/use-checkout-return.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useAnalyticsSeam, useHostSeam, useNavigationSeam } from '@orvelle/app-core/seams/seams.tsx';
import { routes } from '@orvelle/config/routes.ts';
import { type ReactNode, useId } from 'react';
import { toast } from 'sonner';
import { PageHeader } from '../../components/ui/page.tsx';
import { Spinner } from '../../components/ui/spinner.tsx';
import { useWrite } from '../../hooks/use-write.ts';
import { AutomationMinutesCard } from './automation-minutes-card.tsx';
import { BillingAccountRows } from './billing-account-rows.tsx';
import { CheckoutStatusBanner, OwnerFundedNotice } from './billing-notices.tsx';
import { CreditsCard } from './credits-card.tsx';

type PayerRead = ReturnType<typeof useBillingStatusQuery>;
type PayerStatus = NonNullable<PayerRead['data']>;

interface BillingScreenProps {
  /** False where credits can't be spent. Then neither a balance nor a warning is drawn. */
  creditsVisible: boolean;
  onBuyCredits(context: { autoTopUp: AutoTopUpSettings | null }): void;
  onOpenPortal(): Promise<void>;
  renderCreditsDetail?(status: PayerStatus): ReactNode;
  /** Rows of the application, to stand above those of the page. */
  extraRows?: ReactNode;
  creditsNotice?: string;
  busy?: boolean;
  chromeNamesSection?: boolean;
}

export function BillingScreen(props: BillingScreenProps) {
  const t = useTranslations();
  const { chromeDrawsTitle } = useHostSeam();
  const payer = useBillingStatusQuery();
  const { data: status, error, hasLoadedOnce } = payer;
  const checkout = useCheckoutReturn();

  return (
    <>
      {!chromeDrawsTitle && !props.chromeNamesSection && <PageHeader title={t('screens.billing.title')} />}
      <CheckoutStatusBanner status={checkout} />
      {props.busy || !(status || error || hasLoadedOnce) ? (
        <div
          role="status"
          aria-label={t('common.loading')}
          className="grid h-40 place-items-center text-muted-foreground"
        >
          <Spinner className="size-5" />
        </div>
      ) : status?.fundedBy ? (
        <OwnerFunded {...props} ownerName={status.fundedBy.name} hasCredits={status.hasCredits} />
      ) : (
        <SelfFunded {...props} payer={payer} />
      )}
    </>
  );
}

function SelfFunded({ payer, ...props }: BillingScreenProps & { payer: PayerRead }) {
  const { track } = useAnalyticsSeam();
  const status = payer.data;
  const autoTopUp = useAutoTopUpSettingsQuery(autoTopUpFeatureEnabled && status !== null);

  function buyCredits() {
    track('upgrade_prompt_clicked', { surface: 'billing', target: 'credits' });
    props.onBuyCredits({ autoTopUp });
  }

  return (
    <>
      {props.creditsVisible && (
        <CreditsCard
          balance={payer}
          autoTopUpEnabled={autoTopUp?.enabled}
          onBuyCredits={buyCredits}
          detail={status && props.renderCreditsDetail?.(status)}
          notice={props.creditsNotice}
        />
      )}
      {automationMinutesShown && <AutomationMinutesCard />}
      <AccountRows {...props} />
    </>
  );
}

/** Two accounts: the owner's, which this workspace spends, and the reader's own, which it leaves alone. */
function OwnerFunded({
  ownerName,
  hasCredits,
  ...props
}: BillingScreenProps & { ownerName: string; hasCredits: boolean }) {
  const t = useTranslations('screens.billing');
  const own = useOwnBillingQuery();
  const headingId = useId();
  return (
    <>
      <OwnerFundedNotice
        ownerName={ownerName}
        hasCredits={hasCredits}
        creditsEnabled={props.creditsVisible}
      />
      {automationMinutesShown && <AutomationMinutesCard />}
      <section aria-labelledby={headingId} className="mt-2 flex flex-col gap-6">
        <h2 id={headingId} className="-mb-4 text-base font-semibold">
          {t('your_account_title')}
        </h2>
        {props.creditsVisible && (
          <CreditsCard
            balance={own}
            onBuyCredits={() =>
              toast.error(t('switch_workspace_to_purchase'), { id: 'switch_workspace_to_purchase' })
            }
          />
        )}
        <AccountRows {...props} />
      </section>
    </>
  );
}

function AccountRows({ extraRows, onOpenPortal }: BillingScreenProps) {
  const { track } = useAnalyticsSeam();
  const { canNavigate } = useNavigationSeam();
  const { run, isBusy } = useWrite();
  const open = () =>
    run(() => {
      track('billing_portal_opened', { surface: 'billing' });
      return onOpenPortal().catch(() => {}); // `onOpenPortal` itself says what went wrong
    });

  return (
    <BillingAccountRows
      extraRows={extraRows}
      portal={paymentEnabled ? { isOpening: isBusy, open } : null}
      historyHref={canNavigate(routes.settingsBillingHistory) ? routes.settingsBillingHistory : null}
    />
  );
}
