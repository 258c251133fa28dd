// The runtime keeps no secret of its own. This is the way to those that older versions left, a file for each.
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { secretsRoot } from './runtime-paths.ts';

export interface RuntimeSecrets {
  folder: string;
}

export const openRuntimeSecrets = (dataRoot: string): RuntimeSecrets => ({ folder: secretsRoot(dataRoot) });

export function deleteMcpEnv({ folder }: RuntimeSecrets, scope: string, name: string) {
  rmSync(join(folder, encodeURIComponent(`mcp-env/${scope}/${name}`)), { force: true });
}
