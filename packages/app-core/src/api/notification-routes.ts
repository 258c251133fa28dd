import type { NotificationPage, NotificationRecord } from '../seams/notifications-seam.ts';
import type { Outlines } from './outline.ts';

export interface NotificationRoutes {
  '/notifications': { get: { query: { limit: string; offset: string }; answer: NotificationPage } };
  '/notifications/unseen-count': { get: { answer: { count: number } } };
  '/notifications/mark-seen': { post: { json: { ids: string[] | 'all' } } };
  '/notifications/:id': { get: { answer: NotificationRecord }; delete: { answer: unknown } };
}

const NOTIFICATION = {
  id: 'string',
  type: 'string',
  title: 'string',
  message: 'string',
  seen: 'boolean',
  createdAt: 'string',
} as const;

export const notificationAnswers = {
  '/notifications': { items: [NOTIFICATION], total: 'number' },
  '/notifications/unseen-count': { count: 'number' },
  '/notifications/:id': NOTIFICATION,
} satisfies Outlines<NotificationRoutes>;
