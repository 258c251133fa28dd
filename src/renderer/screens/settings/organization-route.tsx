import { useShownStance } from '@orvelle/ui/components/wealth/workspace-stance.ts';
import { MembersAiCreditsCard } from '@orvelle/ui/screens/organization/members-ai-credits-card.tsx';
import { OrganizationScreen as SharedScreen } from '@orvelle/ui/screens/organization/organization-screen.tsx';
import { LogoField } from './logo-field.tsx';

export function OrganizationScreen() {
  return (
    <SharedScreen
      isPersonalWorkspace={useShownStance()?.isPersonal ?? null}
      hideSlug
      ownerCards={<MembersAiCreditsCard />}
      renderLogoField={(field) => <LogoField {...field} />}
    />
  );
}
