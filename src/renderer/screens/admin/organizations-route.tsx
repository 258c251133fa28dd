import { AdminOrganizationsScreen } from '@orvelle/ui/screens/admin/organizations/admin-organizations-screen.tsx';
import { SectionTabs } from '../../components/section-tabs-binding.tsx';

export function AdminOrganizationsRouteScreen() {
  return (
    <AdminOrganizationsScreen>
      <SectionTabs section="admin" />
    </AdminOrganizationsScreen>
  );
}
