import { PageContent } from '@orvelle/ui/components/ui/page.tsx';
import { WEALTH_PAGE_CONTAINER } from '@orvelle/ui/components/wealth/frame/page-frame.ts';
import { WealthInvestmentsScreen } from '@orvelle/ui/components/wealth/investments/wealth-investments.tsx';

export function WealthInvestmentsRoute() {
  return (
    <PageContent className={WEALTH_PAGE_CONTAINER}>
      <WealthInvestmentsScreen />
    </PageContent>
  );
}
