import type { NotificationPage, NotificationRecord } from '../seams/notifications-seam.ts';

export interface NotificationRoutes {
  '/notifications': { get: { query: { limit: string; offset: string }; answer: NotificationPage } };
  '/notifications/unseen-count': { get: { answer: { count: number } } };
  '/notifications/mark-seen': { post: { json: { ids: string[] | 'all' } } };
  '/notifications/:id': { get: { answer: NotificationRecord }; delete: { answer: unknown } };
}
