import { OrganizationActivityScreen as SharedScreen } from '@orvelle/ui/screens/organization/organization-activity-screen.tsx';

export function OrganizationActivityScreen() {
  return <SharedScreen />;
}
