import { AdminUsersScreen } from '@orvelle/ui/screens/admin/users/admin-users-screen.tsx';
import { SectionTabs } from '../../components/section-tabs.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function AdminUsersRouteScreen() {
  return (
    <AdminUsersScreen translator={useAppTranslator()}>
      <SectionTabs section="admin" />
    </AdminUsersScreen>
  );
}
