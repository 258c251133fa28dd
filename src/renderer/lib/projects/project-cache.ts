import { type KeyValueStorage, readStoredJson, writeStoredJson } from '@orvelle/app-core/lib/page-storage.ts';
import type { ProjectStoreRow } from '@orvelle/app-core/workspace/project-store-state.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';

const CACHE_VERSION = 1;

export const activeProjectKey = (entityKey: string) => `active_project:${entityKey}`;
export const projectsCacheKey = (entityKey: string) => `projects_cache:${entityKey}`;

type LooseRow = { id: string; name: string; logo?: unknown };

const isRow = (row: unknown): row is LooseRow =>
  isRecord(row) && typeof row.id === 'string' && typeof row.name === 'string';

/** Null for anything but a list in which every entry has an id and a name. */
export function parseProjectRows(list: unknown): ProjectStoreRow[] | null {
  if (!Array.isArray(list) || !list.every(isRow)) return null;
  return list.map(({ id, name, logo }) => (typeof logo === 'string' ? { id, name, logo } : { id, name }));
}

/** Null when nothing usable is stored. An empty list is an answer: the entity has no projects. */
export function readCache(storage: KeyValueStorage, entityKey: string): ProjectStoreRow[] | null {
  const { v, projects } = readStoredJson(projectsCacheKey(entityKey), isRecord, {}, storage);
  return v === CACHE_VERSION ? parseProjectRows(projects) : null;
}

export const writeCache = (storage: KeyValueStorage, entityKey: string, projects: ProjectStoreRow[]) =>
  writeStoredJson(projectsCacheKey(entityKey), { v: CACHE_VERSION, projects }, storage);
