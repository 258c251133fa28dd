import { AdminUsersScreen } from '@orvelle/ui/screens/admin/users/admin-users-screen.tsx';
import { SectionTabs } from '../../components/section-tabs-binding.tsx';

export function AdminUsersRouteScreen() {
  return (
    <AdminUsersScreen>
      <SectionTabs section="admin" />
    </AdminUsersScreen>
  );
}
