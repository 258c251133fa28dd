import type { ApiClient } from '../api/api-routes.ts';
import type { NotificationsClient } from '../seams/notifications-seam.ts';

export function createNotificationsClient(client: ApiClient): NotificationsClient {
  return {
    async list({ limit, offset }) {
      const response = await client.notifications.$get({
        query: { limit: String(limit), offset: String(offset) },
      });
      return response.ok ? response.json() : null;
    },
    async getById(id) {
      // The id comes from a link, and this one would be answered by the route of that name.
      if (id === 'unseen-count') return null;
      const response = await client.notifications[':id'].$get({ param: { id } });
      return response.ok ? response.json() : null;
    },
    async unseenCount() {
      const response = await client.notifications['unseen-count'].$get();
      return response.ok ? (await response.json()).count : null;
    },
    markSeen: async (ids) => (await client.notifications['mark-seen'].$post({ json: { ids } })).ok,
    dismiss: async (id) => (await client.notifications[':id'].$delete({ param: { id } })).ok,
  };
}
