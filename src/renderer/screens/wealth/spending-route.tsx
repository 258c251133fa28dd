import { PageContent } from '@orvelle/ui/components/ui/page.tsx';
import { WEALTH_PAGE_CONTAINER } from '@orvelle/ui/components/wealth/frame/page-frame.ts';
import { WealthSpendingScreen } from '@orvelle/ui/components/wealth/spending/wealth-spending.tsx';

export function WealthSpendingRoute() {
  return (
    <PageContent data-testid="spending-root" className={WEALTH_PAGE_CONTAINER}>
      <WealthSpendingScreen />
    </PageContent>
  );
}
