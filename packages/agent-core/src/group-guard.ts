import { spawn } from 'node:child_process';

/**
 * Ends a process group when this process has gone, even if it was killed: its CLI would go on writing to the books.
 * A shell waits for our end of a pipe to close. End the guard with the group. Windows ends children by itself.
 */
export function guardGroup(pid: number, graceSeconds = 0) {
  if (process.platform === 'win32') return undefined;
  const script = 'read _; sleep "$1"; kill -s KILL -- "-$0"';
  const args = ['-c', script, String(pid), String(graceSeconds)];
  return spawn('/bin/sh', args, { stdio: ['pipe', 'ignore', 'ignore'], env: {}, detached: true }).on(
    'error',
    () => {},
  );
}
