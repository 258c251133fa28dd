import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, it } from 'vitest';
import { killProcessGroup } from './kill-process-group.ts';

it.each([
  ['linux', 'signalled', ['group SIGTERM', 'sleep 800', 'group SIGKILL']],
  ['linux', 'forbidden', ['group SIGTERM', 'sleep 800', 'group SIGKILL']],
  ['darwin', 'no-group', ['group SIGTERM', 'pid SIGTERM', 'sleep 800', 'group SIGKILL', 'pid SIGKILL']],
  ['win32', 'signalled', ['taskkill 7']],
] as const)('on %s, where the group answers %s', (platform, answer, expected) => {
  const steps: string[] = [];
  killProcessGroup(7, {
    platform,
    signalGroup(_pid, signal) {
      steps.push(`group ${signal}`);
      return answer;
    },
    signalPid: (_pid, signal) => steps.push(`pid ${signal}`),
    taskkill: (pid) => steps.push(`taskkill ${pid}`),
    sleep: (ms) => steps.push(`sleep ${ms}`),
  });
  expect(steps).toEqual(expected);
});

it.skipIf(process.platform === 'win32')('ends a stubborn child together with its own', async () => {
  const child = spawn('sh', ['-c', 'trap "" TERM; sleep 600 & echo started; wait'], { detached: true });
  await once(child.stdout, 'data');
  killProcessGroup(child.pid!);
  // 'close' comes only when the grandchild, too, has let go of the pipe.
  expect(await once(child, 'close')).toEqual([null, 'SIGKILL']);
});
