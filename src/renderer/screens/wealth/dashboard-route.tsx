import { PageContent } from '@orvelle/ui/components/ui/page.tsx';
import { WealthDashboardScreen } from '@orvelle/ui/components/wealth/dashboard/wealth-dashboard-screen.tsx';
import { WEALTH_PAGE_CONTAINER } from '@orvelle/ui/components/wealth/frame/page-frame.ts';

export function WealthDashboardRoute() {
  return (
    <PageContent className={WEALTH_PAGE_CONTAINER}>
      <WealthDashboardScreen />
    </PageContent>
  );
}
