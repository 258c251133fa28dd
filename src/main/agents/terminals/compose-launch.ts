import { fork } from 'node:child_process';
import {
  INTERPRETER_SWITCH,
  type TerminalAnswer,
  type TerminalLaunch,
} from '@orvelle/agent-core/runtime-launch.ts';
import { SentenceError } from '@orvelle/utils/helpers/error-message.ts';

/** It takes a blink, unless a folder on the PATH lies on a drive that hangs. */
const TIMEOUT_MS = 20_000;

/**
 * Has the runtime say what to start in a pseudo-terminal. It is not started in one itself: on Windows the application's
 * executable is a window program and gets no console, as plain Node neither (electron/electron#4218 and #5776).
 */
export async function composeLaunch(
  entry: string,
  args: string[],
  env: NodeJS.ProcessEnv,
  stopped: AbortSignal,
): Promise<TerminalLaunch> {
  const signal = AbortSignal.any([stopped, AbortSignal.timeout(TIMEOUT_MS)]);
  const { promise, resolve, reject } = Promise.withResolvers<TerminalAnswer>();
  // The answer holds the tools' address, so it takes the channel, which nobody else can read.
  const child = fork(entry, args, {
    env: { ...env, [INTERPRETER_SWITCH]: '1' },
    execArgv: [], // the host's own may open a debugger's port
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
