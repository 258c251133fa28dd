import { AdminAnnouncementsScreen } from '@orvelle/ui/screens/admin/announcements/admin-announcements-screen.tsx';
import { SectionTabs } from '../../components/section-tabs-binding.tsx';

export function AdminAnnouncementsRouteScreen() {
  return (
    <AdminAnnouncementsScreen>
      <SectionTabs section="admin" />
    </AdminAnnouncementsScreen>
  );
}
