// The command "terminal --local". It tells the host which program to start in a terminal, and how.
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { parseLocalAppConfig } from '@orvelle/agent-core/app-config.ts';
import { errorCode } from '@orvelle/agent-core/json-file.ts';
import { resolveExistingFolder } from '@orvelle/agent-core/real-paths.ts';
import { RUNTIME_ENV, requiredRuntimeEnv, type TerminalLaunch } from '@orvelle/agent-core/runtime-launch.ts';
import { terminalsRoot } from '@orvelle/agent-core/runtime-paths.ts';
import { APP_MCP_TOOL_TIMEOUT_MS } from '@orvelle/agent-core/tool-set.ts';
import { z } from 'zod';
import { cliId, loopbackUrl, optionValue, projectId, serverName } from './api/fields.ts';
import { checked } from './api/router.ts';
import { ADAPTERS } from './clis/adapters.ts';
import { answerLimit, spawnOptions } from './clis/cli-process.ts';
import { locateCli, notInstalled } from './clis/locate.ts';
import { composeInstructions } from './instructions.ts';
import { runFolder } from './run-folder.ts';

const flagsSchema = z.object({
  local: z.literal(true),
  'app-config': z.string(),
  cli: cliId,
  model: optionValue.optional(),
  cwd: z.string().optional(),
  project: projectId.optional(),
  'app-tools-name': serverName.optional(),
});

export async function composeTerminal(args: string[]): Promise<TerminalLaunch> {
  const flags = readFlags(args);
  const dataRoot = requiredRuntimeEnv(process.env, 'appDataRoot');
  const config = parseLocalAppConfig(readFileSync(flags['app-config'], 'utf8'), flags['app-config']);
  const cwd = flags.cwd ? chosenFolder(flags.cwd) : runFolder(dataRoot, config, flags.project);
  const cli = locateCli(dataRoot, flags.cli, cwd, config);
  if (!cli) throw new Error(notInstalled(flags.cli));

  const servers = productTools(flags['app-tools-name']);
  const asked = { ...cli, signal: answerLimit() };
  const setup = {
    servers,
    // If this fails, the terminal does not open: the CLI might turn to a model that the person never chose.
    model: flags.model ?? (await ADAPTERS[flags.cli].defaultModel?.(asked)),
    instructions: composeInstructions(config, servers.length > 0),
  };
  const folder = privateFolder(dataRoot);
  const command = ADAPTERS[flags.cli].terminal(setup, folder);
  return {
    program: cli.path,
    args: [...cli.leadingArgs, ...command.args],
    ...spawnOptions(cli, command),
    privateFolder: folder,
  };
}

/** The folder was there when the person picked it, but may have gone since. */
function chosenFolder(path: string) {
  try {
    return resolveExistingFolder(path);
  } catch {
    throw new Error('The chosen folder can no longer be opened. Choose another one.');
  }
}

function readFlags(args: string[]) {
  const options = Object.fromEntries(
    Object.keys(flagsSchema.shape).map((name) => [
      name,
      { type: name === 'local' ? 'boolean' : 'string' } as const,
    ]),
  );
  return checked(flagsSchema, parseArgs({ args, options }).values);
}

function productTools(name: string | undefined) {
  if (!name) return [];
  const { url } = checked(z.object({ url: loopbackUrl }), { url: process.env[RUNTIME_ENV.appToolsUrl] });
  return [{ name, url, timeoutMs: APP_MCP_TOOL_TIMEOUT_MS }];
}

/**
 * The host removes this folder when the terminal ends. What a host that was killed has left
 * is removed when the next terminal opens.
 */
function privateFolder(dataRoot: string) {
  const parent = terminalsRoot(dataRoot);
  mkdirSync(parent, { recursive: true, mode: 0o700 });
  for (const name of readdirSync(parent)) {
    if (isGone(Number.parseInt(name, 10))) rmSync(join(parent, name), { recursive: true, force: true });
  }
  return mkdtempSync(join(parent, `${process.ppid}-`));
}

function isGone(pid: number) {
  try {
    return !process.kill(pid, 0);
  } catch (error) {
    return errorCode(error) === 'ESRCH';
  }
}
