import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { INTERPRETER_SWITCH, RUNTIME_ENV } from '@orvelle/agent-core/runtime-launch.ts';
import type { DesktopCliId } from '@orvelle/agent-core-types/desktop-clis.ts';
import type { StagedAppConfig } from '@orvelle/runner-protocol/local-api.ts';
import { managedProgram } from '../install/managed-install.ts';
import type { Cli } from './adapter.ts';
import { ADAPTERS } from './adapters.ts';
import { findOnPath } from './find-program.ts';

/** The person's own install. */
export const ownProgram = (id: DesktopCliId) => findOnPath(ADAPTERS[id].binary, process.env.PATH ?? '');

/** The CLIs of the person whom the configuration names. */
export type CliOwner = Pick<StagedAppConfig, 'cliOwner'>;

/** A CLI, ready to run in `cwd`: the person's own, else a managed install. */
export function locateCli(
  dataRoot: string,
  id: DesktopCliId,
  cwd: string,
  { cliOwner }: CliOwner,
): Cli | undefined {
  const own = ownProgram(id);
  const program = own ?? managedProgram(dataRoot, id);
  if (!program) return undefined;
  const { managedEnv, homeVariables } = ADAPTERS[id];
  const cli = { ...program, cwd, env: { ...inheritedEnv(), ...(!own && managedEnv) } };
  if (!cliOwner) return cli;

  const home = join(dataRoot, 'people', cliOwner, id);
  // Codex does not start without its folder.
  mkdirSync(home, { recursive: true, mode: 0o700 });
  return {
    ...cli,
    home,
    env: { ...cli.env, ...Object.fromEntries(homeVariables.map((name) => [name, home])) },
  };
}

export const notInstalled = (id: DesktopCliId) =>
  `${ADAPTERS[id].displayName} is not installed on this machine.`;

function inheritedEnv() {
  const env = { ...process.env };
  env.NODE_EXTRA_CA_CERTS ??= env[RUNTIME_ENV.extraCertificates];
  for (const name of [INTERPRETER_SWITCH, ...Object.values(RUNTIME_ENV)]) delete env[name];
  return env;
}
