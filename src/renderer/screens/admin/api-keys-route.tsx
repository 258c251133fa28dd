import { AdminApiKeysScreen } from '@orvelle/ui/screens/admin/api-keys/admin-api-keys-screen.tsx';
import { SectionTabs } from '../../components/section-tabs.tsx';

export function AdminApiKeysRouteScreen() {
  return (
    <AdminApiKeysScreen>
      <SectionTabs section="admin" />
    </AdminApiKeysScreen>
  );
}
