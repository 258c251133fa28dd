import { AdminDashboardScreen } from '@orvelle/ui/screens/admin/dashboard/admin-dashboard-screen.tsx';
import { SectionTabs } from '../../components/section-tabs.tsx';

export function AdminFinanceScreen() {
  return (
    <AdminDashboardScreen>
      <SectionTabs section="admin" />
    </AdminDashboardScreen>
  );
}
