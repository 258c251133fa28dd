import { randomUUID } from 'node:crypto';
import { config } from '@orvelle/config/app-config.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readJson } from '../read-request.ts';
import type { Deps, ServiceEnv, Workspace } from '../request-context.ts';

const FIRST_PROJECT_NAME = 'My project';

const newProject = z.object({ name: z.string().trim().min(1).max(100) });

type ProjectRow = { id: string; name: string; createdAt: string };

const recordOf = (row: ProjectRow, { role }: Workspace) => ({
  ...row,
  logo: null,
  aiChangesWithoutApproval: false,
  canManage: role !== 'member',
});

export function projectRoutes({ database: { sqlite }, clock, live }: Deps) {
  sqlite.exec(`CREATE TABLE IF NOT EXISTS project (
    id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL REFERENCES organization (id) ON DELETE CASCADE,
    name TEXT NOT NULL, created_at TEXT NOT NULL) STRICT`);

  const rowsOf = (workspace: Workspace) =>
    sqlite
      .prepare('SELECT id, name, created_at AS createdAt FROM project WHERE workspace_id = ? ORDER BY rowid')
      .all(workspace.id) as ProjectRow[];

  function create(workspace: Workspace, name: string): ProjectRow {
    // Letters and digits only: a device names its data by this id.
    const row = { id: randomUUID().replaceAll('-', ''), name, createdAt: clock.now().toISOString() };
    sqlite
      .prepare('INSERT INTO project VALUES (:id, :workspaceId, :name, :createdAt)')
      .run({ ...row, workspaceId: workspace.id });
    return row;
  }

  return new Hono<ServiceEnv>()
    .get('/', (c) => {
      const { workspace } = c.var;
      const rows = rowsOf(workspace);
      if (rows.length === 0 && config.projects.seedDefault) rows.push(create(workspace, FIRST_PROJECT_NAME));
      return c.json({ projects: rows.map((row) => recordOf(row, workspace)) });
    })
    .get('/reachable', (c) => c.json({ ids: c.var.memberships.flatMap(rowsOf).map(({ id }) => id) }))
    .post('/', async (c) => {
      const { workspace, liveOrigin } = c.var;
      const row = create(workspace, (await readJson(c, newProject)).name);
      live.publish(workspace.id, 'd/projects', liveOrigin);
      return c.json({ project: recordOf(row, workspace) }, 201);
    });
}
