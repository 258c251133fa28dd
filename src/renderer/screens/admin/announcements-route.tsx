import { AdminAnnouncementsScreen } from '@orvelle/ui/screens/admin/announcements/admin-announcements-screen.tsx';
import { SectionTabs } from '../../components/section-tabs.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function AdminAnnouncementsRouteScreen() {
  return (
    <AdminAnnouncementsScreen translator={useAppTranslator()}>
      <SectionTabs section="admin" />
    </AdminAnnouncementsScreen>
  );
}
