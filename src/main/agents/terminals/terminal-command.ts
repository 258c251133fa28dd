// The host never starts a CLI itself: it starts the runtime's own command, which sets the session up.
import { INTERPRETER_SWITCH, RUNTIME_ENV } from '@orvelle/agent-core/runtime-launch.ts';
import { runtimeDataRoot, runtimeEntryPath } from '../runtime-data.ts';
import type { AppTools } from './terminal-request.ts';

export interface TerminalProgram {
  program: string;
  argsPrefix: string[];
  env: Record<string, string>;
}

export const resolveRuntimeProgram = (): TerminalProgram => ({
  program: process.execPath,
  argsPrefix: [runtimeEntryPath()],
  env: { [INTERPRETER_SWITCH]: '1', [RUNTIME_ENV.appDataRoot]: runtimeDataRoot() },
});

interface TerminalChoice {
  appConfigPath: string;
  cli: string;
  modelId?: string;
  cwd?: string;
  projectId?: string;
  appTools?: AppTools;
}

export function buildTerminalArgs(choice: TerminalChoice): string[] {
  const flags = Object.entries({
    '--app-config': choice.appConfigPath,
    '--cli': choice.cli,
    '--model': choice.modelId,
    '--cwd': choice.cwd,
    '--project': choice.projectId,
    '--app-tools-name': choice.appTools?.name,
  });
  return ['terminal', '--local', ...flags.flatMap(([flag, value]) => (value ? [flag, value] : []))];
}

/** The address is the tools' only guard, and other accounts can read a process's arguments. */
export const buildTerminalEnv = (appTools?: AppTools): Record<string, string> =>
  appTools ? { [RUNTIME_ENV.appToolsUrl]: appTools.url } : {};
