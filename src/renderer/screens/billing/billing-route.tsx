import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { canSpendCredits } from '@orvelle/app-core/sidebar/credits-model.ts';
import { PageContent } from '@orvelle/ui/components/ui/page.tsx';
import { BillingScreen } from '@orvelle/ui/screens/billing/billing-screen.tsx';
import { PlanCreditsReset } from '../../components/sidebar/credits-display.tsx';
import { useRepeatedLinkKey } from '../../hooks/use-deep-link.ts';
import { clientConfig } from '../../lib/config.ts';
import { openInBrowser } from '../../lib/open-in-browser.ts';
import { useFreshBalance } from './use-fresh-balance.ts';

/** Money is only spent on the web, and never inside the application. */
const openWebBilling = async () => openInBrowser(clientConfig.billingUrl);

export function BillingSettingsScreen() {
  const t = useTranslations();
  useFreshBalance();
  return (
    <PageContent width="narrow" className="flex flex-col gap-6">
      <BillingScreen
        key={useRepeatedLinkKey()}
        creditsVisible={canSpendCredits()}
        onBuyCredits={openWebBilling}
        onOpenPortal={openWebBilling}
        renderCreditsDetail={({ planCredits, planExpiresAt }) => (
          <PlanCreditsReset planCredits={planCredits} planExpiresAt={planExpiresAt} className="text-sm" />
        )}
        creditsNotice={t('wealth.attribution.ecb')}
      />
    </PageContent>
  );
}
