import { AdminFeedbackScreen } from '@orvelle/ui/screens/admin/feedback/admin-feedback-screen.tsx';
import { SectionTabs } from '../../components/section-tabs-binding.tsx';

export function AdminFeedbackRouteScreen() {
  return (
    <AdminFeedbackScreen>
      <SectionTabs section="admin" />
    </AdminFeedbackScreen>
  );
}
