import { routes } from '@orvelle/config/routes.ts';

export type NotificationDestination =
  { kind: 'external'; url: string } | { kind: 'route'; pathname: string; search: string };

export interface DestinationShell {
  canNavigate(path: string): boolean;
  webUrl: string;
}

/** What these notifications ask for is done at their link, so their row in the list leads straight there. */
export const ROW_FOLLOWS_LINK: ReadonlySet<string> = new Set(['friend_request_received']);

export const notificationHref = (id: string) => `${routes.notifications}/${encodeURIComponent(id)}`;

/**
 * Where a notification's link leads. Links are written for the web application, and open there if this host
 * lacks the page.
 */
export function resolveNotificationDestination(
  link: string | null | undefined,
  shell: DestinationShell,
): NotificationDestination | null {
  if (!link) return null;
  if (/^https?:\/\//.test(link)) return { kind: 'external', url: link };
  if (!link.startsWith('/') || link.startsWith('//')) return null;
  if (!shell.canNavigate(link)) return { kind: 'external', url: shell.webUrl + link };
  const pathEnd = link.search(/[?#]|$/);
  return { kind: 'route', pathname: link.slice(0, pathEnd), search: link.slice(pathEnd) };
}
