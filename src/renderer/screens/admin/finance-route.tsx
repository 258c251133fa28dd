import { AdminDashboardScreen } from '@orvelle/ui/screens/admin/dashboard/admin-dashboard-screen.tsx';
import { SectionTabs } from '../../components/section-tabs-binding.tsx';

export function AdminFinanceScreen() {
  return (
    <AdminDashboardScreen>
      <SectionTabs section="admin" />
    </AdminDashboardScreen>
  );
}
