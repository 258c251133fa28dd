import { AdminAuditLogsScreen } from '@orvelle/ui/screens/admin/audit-logs/admin-audit-logs-screen.tsx';
import { SectionTabs } from '../../components/section-tabs.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function AdminAuditLogsRouteScreen() {
  return (
    <AdminAuditLogsScreen translator={useAppTranslator()}>
      <SectionTabs section="admin" />
    </AdminAuditLogsScreen>
  );
}
