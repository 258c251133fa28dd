// Every headless CLI starts and ends here, as the leader of a process group of its own.
import { type ChildProcessWithoutNullStreams, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { guardGroup } from '@orvelle/agent-core/group-guard.ts';
import { errorCode } from '@orvelle/agent-core/json-file.ts';
import { log } from '../log.ts';
import type { Cli, Command } from './adapter.ts';

/** When its input ends, a CLI saves its conversation and leaves. The signals are for one that stays. */
const TERM_AFTER_MS = 500;
const KILL_AFTER_MS = 3_000;
/**
 * Far longer than a CLI needs for a short question, also on a machine that is busy with something else. Only one
 * that hangs takes so long.
 */
const ANSWER_MS = 120_000;
/** Far more than a sub-command has to say, such as OpenCode's list of all models. */
const MAX_ANSWER_CHARS = 64 * 1024 * 1024;

export class CliStartError extends Error {
  constructor(cause: unknown) {
    super('The CLI could not be started.');
    log(`a CLI could not be started (${errorCode(cause)})`);
  }
}

/** Said of a CLI that prints without end, which would fill the memory. */
export class EndlessTalk extends Error {
  constructor() {
    super('The CLI does not stop talking');
  }
}

/**
 * At its first start after an install, a CLI may prepare a database for all its processes. Another one that
 * starts meanwhile finds it half made, and ends. So the first process of each program and person starts alone, until it
 * has said something. A CLI that says nothing does not hold up the others for longer than this. See
 * https://github.com/anomalyco/opencode/issues/33320 and https://github.com/openai/codex/issues/44474.
 */
const ALONE_MS = 60_000;
const firstStarts = new Map<string, Promise<unknown>>();

/** Ends a CLI that has not answered a short question after a long time. */
export function answerLimit(): AbortSignal {
  const limit = new AbortController();
  const tooLate = new Error('The CLI took too long to answer. Try again in a moment.');
  setTimeout(() => limit.abort(tooLate), ANSWER_MS).unref();
  return limit.signal;
}

const stopping = new AbortController();
/** For the pid of each process that is still running, the promise of its end. */
const running = new Map<number, Promise<unknown>>();

/** Ends every CLI, and starts no more. */
export async function endAllClis() {
  stopping.abort(new Error('The agent runtime was stopped.'));
  await Promise.all(running.values());
}

/** Runs `use` with a started CLI, and settles only when the process has gone. */
export async function withProcess<Result>(
  cli: Cli,
  command: Command,
  use: (child: ChildProcessWithoutNullStreams, exitCode: Promise<number | null>) => Promise<Result>,
): Promise<Result> {
  const signal = AbortSignal.any([stopping.signal, ...(cli.signal ? [cli.signal] : [])]);
  const program = [cli.path, ...cli.leadingArgs, cli.home].join(' ');
  const isFirst = !firstStarts.has(program);
  if (!isFirst) await firstStarts.get(program);
  signal.throwIfAborted();
  const child = start(cli, command);
  const { pid } = child;
  if (pid === undefined) throw new CliStartError((await once(child, 'error'))[0]);

  const exitCode = new Promise<number | null>((resolve) => child.once('close', resolve));
  running.set(pid, exitCode);
  if (isFirst) {
    const hasSpoken = new Promise((resolve) => child.stdout.once('data', resolve));
    firstStarts.set(program, Promise.race([hasSpoken, exitCode, sleep(ALONE_MS, undefined, { ref: false })]));
  }
  const guard = guardGroup(pid);
  child.once('exit', () => {
    guard?.kill('SIGKILL');
    // The processes that the CLI has started end with it. One that has left the group
    // lives on, and must not hold the pipes open.
    if (process.platform !== 'win32') signalGroup(pid, 'SIGKILL');
    setTimeout(() => [child.stdout.destroy(), child.stderr.destroy()], KILL_AFTER_MS).unref();
  });
  // Standard error can hold a tool's address or the person's text, so it is neither logged nor shown.
  child.stderr.resume();
  child.stdin.on('error', () => {});

  const aborted = Promise.withResolvers<never>();
  const abort = () => aborted.reject(signal.reason);
  signal.addEventListener('abort', abort);
  try {
    return await Promise.race([use(child, exitCode), aborted.promise]);
  } finally {
    signal.removeEventListener('abort', abort);
    child.stdin.end();
    const timers = [
      setTimeout(signalGroup, signal.aborted ? 0 : TERM_AFTER_MS, pid, 'SIGTERM'),
      setTimeout(signalGroup, KILL_AFTER_MS, pid, 'SIGKILL'),
    ];
    await exitCode;
    timers.forEach(clearTimeout);
    running.delete(pid);
  }
}

/** Runs a short sub-command to its end. */
export const runToEnd = (cli: Cli, command: Command) =>
  withProcess(cli, command, async (child, exitCode) => {
    child.stdin.end();
    let stdout = '';
    for await (const text of child.stdout.setEncoding('utf8')) {
      stdout += text;
      if (stdout.length > MAX_ANSWER_CHARS) throw new EndlessTalk();
    }
    return { stdout, succeeded: (await exitCode) === 0 };
  });

/** Some CLIs read their folder from the variable PWD. */
export const spawnOptions = (cli: Cli, command: Command) => ({
  cwd: cli.cwd,
  env: { ...cli.env, ...command.env, PWD: cli.cwd },
});

function start(cli: Cli, command: Command) {
  try {
    return spawn(cli.path, [...cli.leadingArgs, ...command.args], {
      ...spawnOptions(cli, command),
      detached: process.platform !== 'win32',
      windowsHide: true,
    });
  } catch (error) {
    throw new CliStartError(error);
  }
}

function signalGroup(pid: number, signal: NodeJS.Signals) {
  try {
    if (process.platform !== 'win32') process.kill(-pid, signal);
    else spawnSync('taskkill', ['/PID', String(pid), '/T', '/F'], { stdio: 'ignore', windowsHide: true });
  } catch {
    // The process has already gone.
  }
}
