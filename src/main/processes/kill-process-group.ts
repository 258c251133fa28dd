import { spawnSync } from 'node:child_process';
import { sleepSync } from '@orvelle/agent-core/sleep-sync.ts';
import { isObjectLike } from '@orvelle/utils/helpers/records.ts';

const GRACE_MS = 800;

interface KillEffects {
  platform: NodeJS.Platform;
  signalGroup(pid: number, signal: NodeJS.Signals): 'signalled' | 'forbidden' | 'no-group';
  signalPid(pid: number, signal: NodeJS.Signals): void;
  taskkill(pid: number): void;
  sleep(ms: number): void;
}

const taskkillArgv = (pid: number) => ['/PID', String(pid), '/T', '/F'];

const defaultKillEffects: KillEffects = {
  platform: process.platform,
  signalGroup(pid, signal) {
    try {
      process.kill(-pid, signal);
      return 'signalled';
    } catch (error) {
      return isObjectLike(error) && error.code === 'EPERM' ? 'forbidden' : 'no-group';
    }
  },
  signalPid(pid, signal) {
    try {
      process.kill(pid, signal);
    } catch {
      // The process has gone already.
    }
  },
  taskkill: (pid) => void spawnSync('taskkill', taskkillArgv(pid), { stdio: 'ignore', windowsHide: true }),
  sleep: sleepSync,
};

/**
 * Ends the group that `pid` leads, or else that process. Blocks, so that it is done before the host exits.
 */
export function killProcessGroup(pid: number, effects = defaultKillEffects) {
  if (effects.platform === 'win32') return effects.taskkill(pid);
  const send = (signal: NodeJS.Signals) => {
    if (effects.signalGroup(pid, signal) === 'no-group') effects.signalPid(pid, signal);
  };
  send('SIGTERM');
  effects.sleep(GRACE_MS);
  send('SIGKILL');
}
