import { ProfileScreen as SharedScreen } from '@orvelle/ui/screens/profile/profile-screen.tsx';

export function ProfileScreen() {
  return <SharedScreen />;
}
