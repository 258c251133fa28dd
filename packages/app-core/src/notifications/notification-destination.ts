import { routes } from '@orvelle/config/routes.ts';

export type NotificationDestination =
  { kind: 'external'; url: string } | { kind: 'route'; pathname: string; search: string };

export interface DestinationShell {
  canNavigate(path: string): boolean;
  webUrl: string;
}

/** The kinds that are acted on at their link, so that their list row skips the detail screen. */
export const ROW_FOLLOWS_LINK: ReadonlySet<string> = new Set(['friend_request_received']);

export const notificationHref = (id: string) => `${routes.notifications}/${encodeURIComponent(id)}`;

/** Links are written for the web application: a page that this shell lacks opens there. */
export function resolveNotificationDestination(
  link: string | null,
  shell: DestinationShell,
): NotificationDestination | null {
  if (!link) return null;
  if (/^https?:\/\//.test(link)) return { kind: 'external', url: link };
  if (!link.startsWith('/') || link.startsWith('//')) return null;
  if (!shell.canNavigate(link)) return { kind: 'external', url: shell.webUrl + link };
  const pathEnd = link.search(/[?#]|$/);
  return { kind: 'route', pathname: link.slice(0, pathEnd), search: link.slice(pathEnd) };
}
