import { ProfileScreen as SharedScreen } from '@orvelle/ui/screens/profile/profile-screen.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function ProfileScreen() {
  return <SharedScreen translator={useAppTranslator()} />;
}
