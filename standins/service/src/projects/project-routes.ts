import { randomUUID } from 'node:crypto';
import { config } from '@orvelle/config/app-config.ts';
import {
  LAST_PROJECT_ERROR,
  PROJECT_DELETE_FORBIDDEN_ERROR,
  PROJECT_LIMIT_ERROR,
  PROJECT_SETTING_FORBIDDEN_ERROR,
} from '@orvelle/config/projects.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readJson } from '../read-request.ts';
import { Refusal, wealthRefusal } from '../refusal.ts';
import type { Deps, ServiceEnv, Workspace } from '../request-context.ts';

const FIRST_PROJECT_NAME = 'My project';
const MAX_PROJECTS = 20;

/**
 * The tables whose rows belong to a project. Their `project_id` is whatever a device has named, so it is no
 * foreign key, and the rows are deleted here.
 */
const FILED_UNDER_A_PROJECT = ['ai_thread', 'tool_session', 'integration'];

const newProject = z.strictObject({ name: z.string().trim().min(1).max(100) });
const projectChange = newProject
  .extend({ logo: z.string().trim(), aiChangesWithoutApproval: z.boolean() })
  .partial();

type ProjectRow = { id: string; name: string; createdAt: string; logo: string | null; aiChanges: number };

const canManage = ({ role }: Workspace) => role !== 'member';

const recordOf = ({ aiChanges, ...row }: ProjectRow, workspace: Workspace) => ({
  ...row,
  aiChangesWithoutApproval: aiChanges === 1,
  canManage: canManage(workspace),
});

/** The screens of projects read the code in `error`. */
const refusal = (status: 400 | 403, code: string, message: string) =>
  new Refusal(status, code, message, { error: code });

export function projectRoutes({ database: { sqlite, transaction }, clock, live }: Deps) {
  sqlite.exec(`CREATE TABLE IF NOT EXISTS project (
    id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL REFERENCES organization (id) ON DELETE CASCADE,
    name TEXT NOT NULL, created_at TEXT NOT NULL, logo TEXT, ai_changes INTEGER NOT NULL) STRICT`);

  const rowsOf = (workspace: Workspace) =>
    sqlite
      .prepare(`
        SELECT id, name, created_at AS createdAt, logo, ai_changes AS aiChanges FROM project
        WHERE workspace_id = ? ORDER BY rowid`)
      .all(workspace.id) as ProjectRow[];

  function find(workspace: Workspace, id: string) {
    const row = rowsOf(workspace).find((each) => each.id === id);
    if (!row) throw wealthRefusal('not_found', 'There is no such project.');
    return row;
  }

  function create(workspace: Workspace, name: string): ProjectRow {
    // Letters and digits only: a device names its data by this id.
    const row = { id: randomUUID().replaceAll('-', ''), name, createdAt: clock.now().toISOString() };
    sqlite
      .prepare('INSERT INTO project VALUES (:id, :workspaceId, :name, :createdAt, NULL, 0)')
      .run({ ...row, workspaceId: workspace.id });
    return find(workspace, row.id);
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
      const { name } = await readJson(c, newProject);
      if (rowsOf(workspace).length >= MAX_PROJECTS)
        throw refusal(400, PROJECT_LIMIT_ERROR, `A workspace can have ${MAX_PROJECTS} projects.`);
      const row = create(workspace, name);
      live.publish(workspace.id, 'd/projects', liveOrigin);
      return c.json({ project: recordOf(row, workspace) }, 201);
    })
    .put('/:id', async (c) => {
      const { workspace, liveOrigin } = c.var;
      const change = await readJson(c, projectChange);
      const row = find(workspace, c.req.param('id'));
      const { name = row.name, logo = row.logo } = change;
      const aiChanges = Number(change.aiChangesWithoutApproval ?? row.aiChanges);
      if (aiChanges !== row.aiChanges && !(c.var.session && canManage(workspace)))
        throw refusal(403, PROJECT_SETTING_FORBIDDEN_ERROR, 'Only the owner or an editor can change this.');
      sqlite
        .prepare('UPDATE project SET name = ?, logo = ?, ai_changes = ? WHERE id = ?')
        .run(name, logo || null, aiChanges, row.id);
      live.publish(workspace.id, 'd/projects', liveOrigin);
      return c.json({ project: recordOf(find(workspace, row.id), workspace) });
    })
    .delete('/:id', (c) => {
      const { workspace, liveOrigin } = c.var;
      if (!canManage(workspace))
        throw refusal(
          403,
          PROJECT_DELETE_FORBIDDEN_ERROR,
          'Only the owner or an editor can delete a project.',
        );
      if (rowsOf(workspace).length <= 1)
        throw refusal(400, LAST_PROJECT_ERROR, 'A workspace keeps one project.');
      const { id } = find(workspace, c.req.param('id'));
      transaction(() => {
        for (const table of FILED_UNDER_A_PROJECT)
          sqlite
            .prepare(`DELETE FROM ${table} WHERE workspace_id = ? AND project_id = ?`)
            .run(workspace.id, id);
        sqlite.prepare('DELETE FROM project WHERE id = ?').run(id);
      });
      live.publish(workspace.id, 'd/projects', liveOrigin);
      return c.json({ success: true });
    });
}
