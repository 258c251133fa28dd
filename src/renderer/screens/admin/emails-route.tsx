import { AdminEmailAnalyticsScreen } from '@orvelle/ui/screens/admin/email-analytics/admin-email-analytics-screen.tsx';
import { SectionTabs } from '../../components/section-tabs.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function AdminEmailAnalyticsRouteScreen() {
  return (
    <AdminEmailAnalyticsScreen translator={useAppTranslator()}>
      <SectionTabs section="admin" />
    </AdminEmailAnalyticsScreen>
  );
}
