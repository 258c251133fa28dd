import { AdminFeedbackScreen } from '@orvelle/ui/screens/admin/feedback/admin-feedback-screen.tsx';
import { SectionTabs } from '../../components/section-tabs.tsx';

export function AdminFeedbackRouteScreen() {
  return (
    <AdminFeedbackScreen>
      <SectionTabs section="admin" />
    </AdminFeedbackScreen>
  );
}
