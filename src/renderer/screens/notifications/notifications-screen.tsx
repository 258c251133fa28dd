import { NotificationsScreen as SharedNotificationsScreen } from '@orvelle/ui/screens/notifications/notifications-screen.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function NotificationsScreen() {
  return <SharedNotificationsScreen translator={useAppTranslator()} />;
}
