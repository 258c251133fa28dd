import { PageContent } from '@orvelle/ui/components/ui/page.tsx';
import { BillingHistoryScreen } from '@orvelle/ui/screens/billing/history/billing-history-screen.tsx';
import { useFreshBalance } from './use-fresh-balance.ts';

export function BillingHistorySettingsScreen() {
  useFreshBalance();
  return (
    <PageContent className="flex flex-col gap-3">
      <BillingHistoryScreen />
    </PageContent>
  );
}
