import { SecurityScreen as SharedScreen } from '@orvelle/ui/screens/security/security-screen.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function SecurityScreen() {
  return <SharedScreen translator={useAppTranslator()} />;
}
