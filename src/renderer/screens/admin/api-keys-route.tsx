import { AdminApiKeysScreen } from '@orvelle/ui/screens/admin/api-keys/admin-api-keys-screen.tsx';
import { SectionTabs } from '../../components/section-tabs.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function AdminApiKeysRouteScreen() {
  return (
    <AdminApiKeysScreen translator={useAppTranslator()}>
      <SectionTabs section="admin" />
    </AdminApiKeysScreen>
  );
}
