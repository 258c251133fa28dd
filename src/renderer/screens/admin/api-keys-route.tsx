import { AdminApiKeysScreen } from '@orvelle/ui/screens/admin/api-keys/admin-api-keys-screen.tsx';
import { SectionTabs } from '../../components/section-tabs-binding.tsx';

export function AdminApiKeysRouteScreen() {
  return (
    <AdminApiKeysScreen>
      <SectionTabs section="admin" />
    </AdminApiKeysScreen>
  );
}
