import { OrganizationActivityScreen as SharedScreen } from '@orvelle/ui/screens/organization/organization-activity-screen.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function OrganizationActivityScreen() {
  return <SharedScreen translator={useAppTranslator()} />;
}
