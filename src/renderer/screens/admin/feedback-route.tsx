import { AdminFeedbackScreen } from '@orvelle/ui/screens/admin/feedback/admin-feedback-screen.tsx';
import { SectionTabs } from '../../components/section-tabs.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function AdminFeedbackRouteScreen() {
  return (
    <AdminFeedbackScreen translator={useAppTranslator()}>
      <SectionTabs section="admin" />
    </AdminFeedbackScreen>
  );
}
