import { join } from 'node:path';
import type { LocalTaskOverride } from '@orvelle/runner-protocol/local-api.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { readJsonFile, writeJsonFile } from './json-file.ts';

/** The scope of servers that were registered on this device. */
export const LOCAL_SCOPE = 'local';

/** The runtime's small tables. Terminals and the host open them too, so nothing is held in memory. */
export function openRuntimeState(dataRoot: string) {
  const table = <Value>(name: string) => jsonTable<Value>(join(dataRoot, 'state', `${name}.json`));
  const mcpServers = table<unknown>('mcp-servers');
  return {
    /** By CLI. */
    connections: table<{ connectedAt: number }>('connections'),
    /** By CLI: the version that a managed install has put in place. */
    installs: table<string>('installs'),
    /** By project: a real path. */
    connectedFolders: table<string>('connected-folders'),
    /** By work key, then by task. */
    taskOverrides: table<Record<string, LocalTaskOverride>>('task-overrides'),
    /** The projects that unattended work may run for. */
    allowlist: table<string[]>('workspaces'),
    /** Only older versions registered servers. */
    removeMcpServer: (scope: string, name: string) => mcpServers.delete(`${scope}/${name}`),
  };
}

function jsonTable<Value>(path: string) {
  function read() {
    const document = readJsonFile(path);
    return new Map(isRecord(document) ? (Object.entries(document) as [string, Value][]) : []);
  }
  return {
    get: (key: string) => read().get(key),
    values: () => [...read().values()],
    set: (key: string, value: Value) => writeJsonFile(path, Object.fromEntries(read().set(key, value))),
    delete(key: string) {
      const rows = read();
      if (rows.delete(key)) writeJsonFile(path, Object.fromEntries(rows));
    },
  };
}
