import { AdminDashboardScreen } from '@orvelle/ui/screens/admin/dashboard/admin-dashboard-screen.tsx';
import { SectionTabs } from '../../components/section-tabs.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function AdminFinanceScreen() {
  return (
    <AdminDashboardScreen translator={useAppTranslator()}>
      <SectionTabs section="admin" />
    </AdminDashboardScreen>
  );
}
