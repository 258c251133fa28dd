import { useNavigationSeam } from '@orvelle/app-core/seams/seams.tsx';
import { AdminBillingLogsScreen } from '@orvelle/ui/screens/admin/billing-logs/admin-billing-logs-screen.tsx';
import { SectionTabs } from '../../components/section-tabs-binding.tsx';

export function AdminBillingLogsRouteScreen() {
  const entityId = useNavigationSeam().useSearchParams().get('entityId')?.trim() || undefined;
  // Another entity starts on its own first page, without the filters of the last.
  return (
    <AdminBillingLogsScreen key={entityId ?? 'all'} entityId={entityId}>
      <SectionTabs section="admin" />
    </AdminBillingLogsScreen>
  );
}
