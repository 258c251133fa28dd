import { AdminAuditLogsScreen } from '@orvelle/ui/screens/admin/audit-logs/admin-audit-logs-screen.tsx';
import { SectionTabs } from '../../components/section-tabs-binding.tsx';

export function AdminAuditLogsRouteScreen() {
  return (
    <AdminAuditLogsScreen>
      <SectionTabs section="admin" />
    </AdminAuditLogsScreen>
  );
}
