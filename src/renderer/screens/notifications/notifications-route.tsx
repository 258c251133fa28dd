import { NotificationsScreen as SharedNotificationsScreen } from '@orvelle/ui/screens/notifications/notifications-screen.tsx';

export function NotificationsScreen() {
  return <SharedNotificationsScreen />;
}
