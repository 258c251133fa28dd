import { AdminOrganizationsScreen } from '@orvelle/ui/screens/admin/organizations/admin-organizations-screen.tsx';
import { SectionTabs } from '../../components/section-tabs.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function AdminOrganizationsRouteScreen() {
  return (
    <AdminOrganizationsScreen translator={useAppTranslator()}>
      <SectionTabs section="admin" />
    </AdminOrganizationsScreen>
  );
}
