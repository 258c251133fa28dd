import { SecurityScreen as SharedScreen } from '@orvelle/ui/screens/security/security-screen.tsx';

export function SecurityScreen() {
  return <SharedScreen />;
}
