// A write that failed may have landed unanswered, and these routes take no key. The list tells.
import { holds } from '@orvelle/utils/helpers/records.ts';
import type { ProjectRecord, ProjectUpdate } from '../api/project-routes.ts';
import { displayedWorkspace } from '../workspace/workspace-guard.ts';
import {
  fetchProjectRows,
  type ProjectWriteResult,
  sendProjectCreate,
  sendProjectDelete,
  sendProjectUpdate,
} from './project-requests.ts';

type Api = Parameters<typeof fetchProjectRows>[0];

/** What one opening of the dialog has sent so far. */
export interface CreateTries {
  sent?: { workspace: string | null; earlierIds: string[]; names: string[] };
}

/** Null when it can't be read, and once another workspace is shown, whose list says nothing. */
async function rowsOf(api: Api, workspace: string | null) {
  const rows = await fetchProjectRows(api).catch(() => null);
  return displayedWorkspace() === workspace ? rows : null;
}

async function confirmed(
  api: Api,
  write: Promise<ProjectWriteResult>,
  isMade: (rows: ProjectRecord[]) => boolean,
): Promise<ProjectWriteResult> {
  const workspace = displayedWorkspace();
  const result = await write;
  const rows = result.outcome === 'failed' && (await rowsOf(api, workspace));
  return rows && isMade(rows) ? { outcome: 'ok' } : result;
}

export const updateProject = (api: Api, id: string, changes: ProjectUpdate) =>
  confirmed(api, sendProjectUpdate(api, id, changes), (rows) =>
    rows.some((row) => row.id === id && holds({ ...row, logo: row.logo ?? '' }, changes)),
  );

export const deleteProject = (api: Api, id: string) =>
  confirmed(api, sendProjectDelete(api, id), (rows) => rows.every((row) => row.id !== id));

/** However often it is tried, one opening makes one project, under the name that was typed last. */
export async function createProject(api: Api, name: string, tries: CreateTries): Promise<ProjectWriteResult> {
  const workspace = displayedWorkspace();
  const before = await rowsOf(api, workspace);
  if (!before) return { outcome: 'failed' };
  if (tries.sent?.workspace !== workspace)
    tries.sent = { workspace, earlierIds: before.map(({ id }) => id), names: [] };
  const { earlierIds, names } = tries.sent;
  const madeIn = (rows: ProjectRecord[] | null) =>
    rows?.find((row) => !earlierIds.includes(row.id) && names.includes(row.name));

  let made = madeIn(before);
  names.push(name);
  if (!made) {
    const result = await sendProjectCreate(api, name);
    made = result.outcome === 'failed' ? madeIn(await rowsOf(api, workspace)) : undefined;
    if (!made) return result;
  }
  const renamed = made.name !== name && (await updateProject(api, made.id, { name }));
  return renamed && renamed.outcome !== 'ok' ? renamed : { outcome: 'ok', projectId: made.id };
}
