import { join } from 'node:path';
import type { LocalTaskOverride } from '@orvelle/runner-protocol/local-api.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { readJsonFile, writeJsonFile } from './json-file.ts';

/** The scope under which older versions registered the servers of this device. */
export const LOCAL_SCOPE = 'local';

/** The runtime's small tables. Terminals and the host open the same files, so nothing is kept in memory. */
export function openRuntimeState(dataRoot: string) {
  const table = <Value>(name: string) => jsonTable<Value>(join(dataRoot, 'state', `${name}.json`));
  const mcpServers = table<unknown>('mcp-servers');
  return {
    /** By the CLI's id, after that of the person if the CLI keeps their sign-in apart. */
    connections: table<{ connectedAt: number }>('connections'),
    /** The version that the application has installed itself, by the CLI's id. */
    installs: table<string>('installs'),
    /** Who has the first work folder ("work"), and the CLIs of this computer's account ("clis"). */
    firstOwners: table<string>('first-owners'),
    /** The real path of the folder that is connected to a project, by the project's id. */
    connectedFolders: table<string>('connected-folders'),
    /** The models chosen for single tasks, by work key and then by task. */
    taskOverrides: table<Record<string, LocalTaskOverride>>('task-overrides'),
    /** The projects for which agents may work unattended. */
    allowlist: table<string[]>('workspaces'),
    /** Servers are only removed. Older versions registered them. */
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
