import { fork } from 'node:child_process';
import { copyFileSync, existsSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';
import { messageOf } from '@orvelle/agent-core/message-of.ts';
import { app } from 'electron';
import { log } from '../../log.ts';
import { executeRelocationPlan, planHostRelocation, type RelocationHost } from './host-relocation.ts';
import type { ForkHost } from './runtime-deps.ts';

export const attachHost = { platform: process.platform, now: () => performance.now() };

export const forkHost = (background: boolean): ForkHost => ({
  ...attachHost,
  execPath: runtimeExecPath(background),
  fork,
});

function runtimeExecPath(background: boolean) {
  const host = relocationHost();
  try {
    return executeRelocationPlan(planHostRelocation(host, { background }), host);
  } catch (error) {
    log.error('runtime: host relocation failed, forking from the installed binary', messageOf(error));
    return host.execPath;
  }
}

const relocationHost = (): RelocationHost => ({
  platform: process.platform,
  appDir: dirname(process.execPath),
  execPath: process.execPath,
  userData: app.getPath('userData'),
  version: app.getVersion(),
  exists: existsSync,
  mkdir: (path) => mkdirSync(path, { recursive: true }),
  copyFile: copyFileSync,
  rename: renameSync,
  remove: (path) => rmSync(path, { force: true }),
});
