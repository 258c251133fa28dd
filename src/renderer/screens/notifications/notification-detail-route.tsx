import { NotificationDetailScreen } from '@orvelle/ui/screens/notifications/notification-detail-screen.tsx';
import { useParams } from '@tanstack/react-router';

export function NotificationDetailRouteScreen() {
  const { id } = useParams({ strict: false });
  return <NotificationDetailScreen id={id} />;
}
