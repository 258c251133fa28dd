import { useExternalSeam, useHostSeam, useNavigationSeam } from '../seams/seams.tsx';
import { type NotificationDestination, resolveNotificationDestination } from './notification-destination.ts';

/** Where a notification's link leads in this host, and the way there. */
export function useNotificationLinks() {
  const { canNavigate, push } = useNavigationSeam();
  const external = useExternalSeam();
  const { webUrl } = useHostSeam();
  return {
    resolve: (link?: string | null) => resolveNotificationDestination(link, { canNavigate, webUrl }),
    follow(destination: NotificationDestination) {
      if (destination.kind === 'external') external.open(destination.url);
      else push(destination.pathname + destination.search);
    },
  };
}
