import {
  LAST_PROJECT_ERROR,
  NO_ACTIVE_ORGANIZATION_ERROR,
  PROJECT_DELETE_FORBIDDEN_ERROR,
  PROJECT_LIMIT_ERROR,
  PROJECT_SETTING_FORBIDDEN_ERROR,
} from '@orvelle/config/projects.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import type { ApiClient } from '../api/api-routes.ts';
import type { ProjectRecord, ProjectUpdate } from '../api/project-routes.ts';
import { readRefusal } from '../api/read-answer.ts';
import type { CallOptions } from '../api/route-tree.ts';

export const MAX_PROJECT_NAME_LENGTH = 100;

const ERROR_KEYS = [
  [LAST_PROJECT_ERROR, 'last_project'],
  [PROJECT_LIMIT_ERROR, 'project_limit'],
  [NO_ACTIVE_ORGANIZATION_ERROR, 'no_active_organization'],
  [PROJECT_DELETE_FORBIDDEN_ERROR, 'delete_forbidden'],
  [PROJECT_SETTING_FORBIDDEN_ERROR, 'setting_forbidden'],
] as const;

/** Its text stands under "screens.project.errors". */
type ProjectRefusalKey = (typeof ERROR_KEYS)[number][1] | 'not_found';

export type ProjectWriteResult =
  /** A create names the new project, or null when its answer did not. */
  | { outcome: 'ok'; projectId?: string | null }
  | { outcome: 'refused'; key: ProjectRefusalKey }
  | { outcome: 'failed' };

/** Throws where there is no list: an outage must not read as an account without projects. */
export async function fetchProjectRows(api: ApiClient, options?: CallOptions): Promise<ProjectRecord[]> {
  const response = await api.projects.$get(undefined, options);
  if (!response.ok) throw await readRefusal(response, 'GET /projects');
  return (await response.json()).projects.map(
    ({ id, name, logo, createdAt, aiChangesWithoutApproval, canManage }) => ({
      id,
      name,
      logo,
      createdAt,
      aiChangesWithoutApproval,
      canManage,
    }),
  );
}

function createdProjectId(body: unknown): string | null {
  const id = isRecord(body) && isRecord(body.project) && body.project.id;
  return typeof id === 'string' && id !== '' ? id : null;
}

function projectErrorKey(status: number, body: unknown): ProjectRefusalKey | null {
  const known = ERROR_KEYS.find(([code]) => isRecord(body) && body.error === code);
  return known?.[1] ?? (status === 404 ? 'not_found' : null);
}

/** Never rejects. */
async function outcomeOf(
  request: Promise<Response>,
  read?: (body: unknown) => object,
): Promise<ProjectWriteResult> {
  const response = await request.catch(() => null);
  if (!response) return { outcome: 'failed' };
  const body: unknown = await response.json().catch(() => null);
  if (response.ok) return { outcome: 'ok', ...read?.(body) };
  const key = projectErrorKey(response.status, body);
  return key ? { outcome: 'refused', key } : { outcome: 'failed' };
}

export const sendProjectCreate = (api: ApiClient, name: string) =>
  outcomeOf(api.projects.$post({ json: { name } }), (body) => ({ projectId: createdProjectId(body) }));

export const sendProjectUpdate = (api: ApiClient, id: string, changes: ProjectUpdate) =>
  outcomeOf(api.projects[':id'].$put({ param: { id }, json: changes }));

export const sendProjectDelete = (api: ApiClient, id: string) =>
  outcomeOf(api.projects[':id'].$delete({ param: { id } }));
