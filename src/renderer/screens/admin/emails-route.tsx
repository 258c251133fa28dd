import { AdminEmailAnalyticsScreen } from '@orvelle/ui/screens/admin/email-analytics/admin-email-analytics-screen.tsx';
import { SectionTabs } from '../../components/section-tabs-binding.tsx';

export function AdminEmailAnalyticsRouteScreen() {
  return (
    <AdminEmailAnalyticsScreen>
      <SectionTabs section="admin" />
    </AdminEmailAnalyticsScreen>
  );
}
