import { fork } from 'node:child_process';
import {
  INTERPRETER_SWITCH,
  type TerminalAnswer,
  type TerminalLaunch,
} from '@orvelle/agent-core/runtime-launch.ts';
import { SentenceError } from '@orvelle/utils/helpers/error-message.ts';

/**
 * Most answers take a blink. Some CLIs are asked for their models first, for which the runtime gives them two
 * minutes. And a folder on the PATH may lie on a drive that hangs.
 */
const TIMEOUT_MS = 130_000;

/**
 * Has the runtime say what to start in a pseudo-terminal. The runtime is not started in one itself: on
 * Windows Electron is a GUI program and gets no input from a console, not even when it runs as plain Node.
 * See https://github.com/electron/electron/issues/4218 and https://github.com/electron/electron/pull/5776.
 */
export async function composeLaunch(
  entry: string,
  args: string[],
  env: NodeJS.ProcessEnv,
  stopped: AbortSignal,
): Promise<TerminalLaunch> {
  const signal = AbortSignal.any([stopped, AbortSignal.timeout(TIMEOUT_MS)]);
  const { promise, resolve, reject } = Promise.withResolvers<TerminalAnswer>();
  // The answer holds the tools' address, so it comes over the IPC channel, which nobody else can read.
  const child = fork(entry, args, {
    env: { ...env, [INTERPRETER_SWITCH]: '1' },
    execArgv: [], // the host's own arguments may open a debugger's port
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    signal,
  });
  child
    .on('message', (answer) => resolve(answer as TerminalAnswer))
    .on('exit', (code) => reject(new Error(`the agent runtime's terminal command ended (code ${code})`)))
    .on('error', (error) => reject(signal.aborted ? signal.reason : error));
  const answer = await promise;
  child.disconnect();
  if ('error' in answer) throw new SentenceError(answer.error);
  return answer;
}
