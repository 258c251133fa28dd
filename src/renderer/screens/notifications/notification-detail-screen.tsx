import { NotificationDetailScreen as SharedDetailScreen } from '@orvelle/ui/screens/notifications/notification-detail-screen.tsx';
import { useParams } from '@tanstack/react-router';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function NotificationDetailScreen() {
  const { id } = useParams({ strict: false });
  return <SharedDetailScreen id={id} translator={useAppTranslator()} />;
}
