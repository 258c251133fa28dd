import type { Database } from '../database.ts';

export type LiveField =
  `d/${'automations' | 'integrations' | 'ai-settings' | 'projects' | 'wealth'}` | `t/${string}`;

export type Live = ReturnType<typeof createLive>;

export function createLive({ sqlite }: Database) {
  sqlite.exec(`CREATE TABLE IF NOT EXISTS live_version (
    workspace_id TEXT NOT NULL, field TEXT NOT NULL, version INTEGER NOT NULL,
    PRIMARY KEY (workspace_id, field)) STRICT`);
  const raise = sqlite.prepare(
    'INSERT INTO live_version VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET version = version + 1',
  );
  return {
    /** Call it once a write has landed. `origin` is the request's `liveOrigin`. */
    publish(workspaceId: string, field: LiveField, _origin?: string) {
      raise.run(workspaceId, field);
    },
  };
}
