// "terminal --local": runs a CLI in the pseudo-terminal that this process was started in.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { constants } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { parseLocalAppConfig } from '@orvelle/agent-core/app-config.ts';
import { errorCode } from '@orvelle/agent-core/json-file.ts';
import { resolveExistingFolder } from '@orvelle/agent-core/real-paths.ts';
import { RUNTIME_ENV, requiredRuntimeEnv } from '@orvelle/agent-core/runtime-launch.ts';
import { APP_MCP_TOOL_TIMEOUT_MS } from '@orvelle/agent-core/tool-set.ts';
import { z } from 'zod';
import { cliId, loopbackUrl, optionValue, projectId, serverName } from './api/fields.ts';
import { checked } from './api/router.ts';
import type { Cli, Command } from './clis/adapter.ts';
import { ADAPTERS } from './clis/adapters.ts';
import { CliStartError, spawnOptions } from './clis/cli-process.ts';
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

/** Answers the session's exit code. */
export async function runTerminal(args: string[]): Promise<number> {
  const flags = readFlags(args);
  const dataRoot = requiredRuntimeEnv(process.env, 'appDataRoot');
  const config = parseLocalAppConfig(readFileSync(flags['app-config'], 'utf8'), flags['app-config']);
  const cwd = flags.cwd ? resolveExistingFolder(flags.cwd) : runFolder(dataRoot, config, flags.project);
  const cli = locateCli(dataRoot, flags.cli, cwd);
  if (!cli) throw new Error(notInstalled(flags.cli));

  const servers = productTools(flags['app-tools-name']);
  const setup = {
    servers,
    model: flags.model,
    instructions: composeInstructions(config, servers.length > 0),
  };
  return runInForeground(cli, ADAPTERS[flags.cli].terminal(setup, privateFolder(dataRoot)));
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

/** Goes with this process. One that a killed session has left goes when the next one starts. */
function privateFolder(dataRoot: string) {
  const parent = join(dataRoot, 'terminals');
  const remove = (path: string) => rmSync(path, { recursive: true, force: true });
  mkdirSync(parent, { recursive: true, mode: 0o700 });
  for (const name of readdirSync(parent)) if (isGone(Number.parseInt(name, 10))) remove(join(parent, name));
  const folder = mkdtempSync(join(parent, `${process.pid}-`));
  process.on('exit', () => remove(folder));
  return folder;
}

function isGone(pid: number) {
  try {
    return !process.kill(pid, 0);
  } catch (error) {
    return errorCode(error) === 'ESRCH';
  }
}

/** In this process's group, which the host ends as one. */
async function runInForeground(cli: Cli, command: Command) {
  const child = spawn(cli.path, [...cli.leadingArgs, ...command.args], {
    ...spawnOptions(cli, command),
    stdio: 'inherit',
  });
  // The terminal sends these to the CLI as well, which decides what they mean.
  for (const signal of ['SIGINT', 'SIGQUIT']) process.on(signal, () => {});
  for (const signal of ['SIGTERM', 'SIGHUP'] as const) process.on(signal, () => child.kill(signal));
  const [code, signal] = await once(child, 'exit').catch((error) => Promise.reject(new CliStartError(error)));
  return code ?? 128 + constants.signals[signal as NodeJS.Signals];
}
