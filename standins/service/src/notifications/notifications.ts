import type { NotificationRecord } from '@orvelle/app-core/seams/notifications-seam.ts';
import { config } from '@orvelle/config/app-config.ts';
import type { Deps } from '../request-context.ts';

export type NewNotification = Pick<NotificationRecord, 'type' | 'title' | 'message'> &
  Partial<Omit<NotificationRecord, 'id'>>;

export type Notifications = ReturnType<typeof openNotifications>;

const COLUMNS = 'id, type, title, message, link, seen, created_at AS createdAt';
const NEWEST_FIRST = 'ORDER BY created_at DESC, id DESC';

const fromRow = (row: Record<string, unknown>) =>
  ({ ...row, id: String(row.id), seen: row.seen === 1 }) as NotificationRecord;

/** Everybody's notifications. Each call names the person, and reaches nobody else's. */
export function openNotifications({ database: { sqlite }, clock }: Deps) {
  sqlite.exec(`CREATE TABLE IF NOT EXISTS notification (
    id INTEGER PRIMARY KEY AUTOINCREMENT, user_id TEXT NOT NULL REFERENCES user (id) ON DELETE CASCADE,
    type TEXT NOT NULL, title TEXT NOT NULL, message TEXT NOT NULL, link TEXT,
    seen INTEGER NOT NULL, created_at TEXT NOT NULL) STRICT`);

  const count = (userId: string, condition: string) =>
    Number(
      sqlite
        .prepare(`SELECT count(*) AS count FROM notification WHERE user_id = ? AND ${condition}`)
        .get(userId)?.count,
    );

  return {
    add(userId: string, { type, title, message, link = null, seen = false, createdAt }: NewNotification) {
      const row = sqlite
        .prepare(`INSERT INTO notification VALUES (NULL, ?, ?, ?, ?, ?, ?, ?) RETURNING ${COLUMNS}`)
        .get(userId, type, title, message, link, Number(seen), createdAt ?? clock.now().toISOString());
      sqlite
        .prepare(`DELETE FROM notification WHERE id IN
          (SELECT id FROM notification WHERE user_id = ? ${NEWEST_FIRST} LIMIT -1 OFFSET ?)`)
        .run(userId, config.notifications.maxPerUser);
      return fromRow(row!);
    },
    page: (userId: string, { limit, offset }: { limit: number; offset: number }) => ({
      items: sqlite
        .prepare(`SELECT ${COLUMNS} FROM notification WHERE user_id = ? ${NEWEST_FIRST} LIMIT ? OFFSET ?`)
        .all(userId, limit, offset)
        .map(fromRow),
      total: count(userId, 'TRUE'),
    }),
    find(userId: string, id: string) {
      const row = sqlite
        .prepare(`SELECT ${COLUMNS} FROM notification WHERE user_id = ? AND id = ?`)
        .get(userId, id);
      return row && fromRow(row);
    },
    unseenCount: (userId: string) => count(userId, 'NOT seen'),
    markSeen(userId: string, ids: string[] | 'all') {
      sqlite
        .prepare(`UPDATE notification SET seen = 1 WHERE user_id = :userId
          AND (:ids IS NULL OR CAST(id AS TEXT) IN (SELECT value FROM json_each(:ids)))`)
        .run({ userId, ids: ids === 'all' ? null : JSON.stringify(ids) });
    },
    /** Removes a notification, and answers whether there was one. */
    remove: (userId: string, id: string) =>
      sqlite.prepare('DELETE FROM notification WHERE user_id = ? AND id = ?').run(userId, id).changes > 0,
  };
}
