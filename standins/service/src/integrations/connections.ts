import { randomUUID } from 'node:crypto';
import type {
  IntegrationCatalogEntry,
  IntegrationConnection,
  IntegrationScope,
  IntegrationValidation,
} from '@orvelle/app-core/api/integration-routes.ts';
import type { Context } from 'hono';
import { z } from 'zod';
import { invalid, wealthRefusal } from '../refusal.ts';
import type { Deps, ServiceEnv, Workspace } from '../request-context.ts';

/** Who asks, and in which workspace and project. */
export interface Viewer {
  userId: string;
  workspace: Workspace;
  projectId: string | null;
}

export const viewerOf = (c: Context<ServiceEnv>, projectId = c.req.query('projectId')): Viewer => ({
  userId: c.var.reader.id,
  workspace: c.var.workspace,
  projectId: projectId ?? null,
});

export const placeSchema = z.strictObject({
  scope: z.enum(['user', 'project', 'organization']),
  projectId: z.string().optional(),
});

export interface Placement {
  integrationId: string;
  scope: IntegrationScope;
  projectId: string | null;
}

interface Row extends Placement {
  id: string;
  userId: string | null;
  label: string;
  identity: string | null;
  status: string | null;
  checkedAt: string | null;
  connectedBy: string | null;
  connectorLeft: number;
}

export const canManage = (row: Row, { userId, workspace }: Viewer) =>
  row.userId === userId || (row.scope !== 'user' && workspace.role !== 'member');

export const recordOf = (row: Row, viewer: Viewer): IntegrationConnection => ({
  id: row.id,
  integrationId: row.integrationId,
  label: row.label,
  scope: row.scope,
  identity: row.identity,
  health: row.status && row.checkedAt ? { status: row.status, checkedAt: row.checkedAt } : null,
  connectedBy: row.connectedBy,
  toolCount: 0,
  canManage: canManage(row, viewer),
  connectorLeft: row.connectorLeft === 1,
});

export type Connections = ReturnType<typeof openConnections>;

/**
 * The connected integrations. Nothing outside is ever called, so of a credential only the
 * verdict on it is kept.
 */
export function openConnections({ database: { sqlite }, clock }: Deps) {
  sqlite.exec(`
    CREATE TABLE IF NOT EXISTS integration (
      id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL REFERENCES organization (id) ON DELETE CASCADE,
      project_id TEXT, user_id TEXT REFERENCES user (id) ON DELETE SET NULL, integration_id TEXT NOT NULL,
      scope TEXT NOT NULL, label TEXT NOT NULL, identity TEXT, is_accepted INTEGER, fails_next_check INTEGER,
      status TEXT, checked_at TEXT) STRICT`);

  const now = () => clock.now().toISOString();

  const seenBy = ({ userId, workspace, projectId }: Viewer) =>
    sqlite
      .prepare(`
        SELECT integration.id, integration_id AS integrationId, scope, project_id AS projectId, user_id AS userId,
          label, identity, status, checked_at AS checkedAt, user.name AS connectedBy,
          NOT EXISTS (SELECT 1 FROM member WHERE organizationId = workspace_id AND member.userId = user_id) AS connectorLeft
        FROM integration LEFT JOIN user ON user.id = user_id
        WHERE workspace_id = ? AND (scope = 'organization' OR (scope = 'user' AND user_id = ?) OR project_id = ?)
        ORDER BY integration.rowid`)
      .all(workspace.id, userId, projectId) as unknown as Row[];

  function find(viewer: Viewer, id: string) {
    const row = seenBy(viewer).find((each) => each.id === id);
    if (!row) throw wealthRefusal('not_found', 'There is no such connection.');
    return row;
  }

  const hasProject = ({ workspace, projectId }: Viewer) =>
    sqlite.prepare('SELECT 1 FROM project WHERE workspace_id = ? AND id = ?').get(workspace.id, projectId) !==
    undefined;

  return {
    seenBy,
    find,
    hasProject,

    placementOf(viewer: Viewer, entry: IntegrationCatalogEntry, scope: IntegrationScope): Placement {
      if (!entry.connectableScopes.includes(scope) || (scope === 'project' && !hasProject(viewer)))
        throw invalid(`${entry.name} cannot be connected there.`);
      return { integrationId: entry.id, scope, projectId: scope === 'project' ? viewer.projectId : null };
    },

    add({ workspace }: Viewer, { integrationId, scope, projectId }: Placement, label: string) {
      const id = randomUUID();
      sqlite
        .prepare(`INSERT INTO integration (id, workspace_id, project_id, integration_id, scope, label)
          VALUES (?, ?, ?, ?, ?, ?)`)
        .run(id, workspace.id, projectId, integrationId, scope, label);
      return id;
    },

    /** Whoever gives the credential is the connection's maker from then on. */
    authorize(id: string, userId: string, { checked, ok, identity }: IntegrationValidation) {
      const health = checked ? [ok ? 'ok' : 'error', now()] : [null, null];
      sqlite
        .prepare(`UPDATE integration SET user_id = ?, identity = ?, is_accepted = ?, fails_next_check = 0,
          status = ?, checked_at = ? WHERE id = ?`)
        .run(userId, identity ?? null, Number(ok || !checked), ...health, id);
    },

    rename: (id: string, label: string) =>
      void sqlite.prepare('UPDATE integration SET label = ? WHERE id = ?').run(label, id),

    check: (id: string) =>
      void sqlite
        .prepare(`UPDATE integration SET status = iif(is_accepted AND NOT fails_next_check, 'ok', 'error'),
          checked_at = ?, fails_next_check = 0 WHERE id = ?`)
        .run(now(), id),

    failNextCheck: (integrationId: string) =>
      void sqlite
        .prepare('UPDATE integration SET fails_next_check = 1 WHERE integration_id = ?')
        .run(integrationId),

    remove: (id: string) => void sqlite.prepare('DELETE FROM integration WHERE id = ?').run(id),
  };
}
