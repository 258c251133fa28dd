import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, isAbsolute, join } from 'node:path';
import { app } from 'electron';
import { stagedProductId } from '../agents/runtime-data.ts';
import { mainConfig } from '../main-config.ts';
import { type LoginItemEffects, readLoginItem } from './login-item.ts';
import { type LoginItemHost, planLoginItem } from './login-item-plan.ts';

export function loginItemHost(): LoginItemHost {
  const { APPIMAGE, XDG_CONFIG_HOME = '' } = process.env;
  return {
    platform: process.platform,
    execPath: process.execPath,
    isPackaged: app.isPackaged,
    appImage: APPIMAGE || undefined,
    systemVersion: process.getSystemVersion(),
    appId: mainConfig.appId,
    productName: mainConfig.productName,
    configHome: isAbsolute(XDG_CONFIG_HOME) ? XDG_CONFIG_HOME : join(homedir(), '.config'),
  };
}

export const loginItemEffects = (): LoginItemEffects => ({
  setLoginItemSettings: (settings) => app.setLoginItemSettings(settings),
  getLoginItemSettings: (options) => app.getLoginItemSettings(options),
  writeFile(path, contents) {
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, contents, { mode: 0o644 }); // the desktop may read it as another user
  },
  removeFile: (path) => rmSync(path, { force: true }),
  exists: existsSync,
  stagedConfigPresent: () => stagedProductId() !== null,
});

/**
 * One switch lets the runtime start at login and outlive the window.
 * So its login item is the consent to both.
 */
export function backgroundRunConsent(): boolean {
  const state = readLoginItem(planLoginItem(loginItemHost(), { background: true }), loginItemEffects());
  return state === 'on' || state === 'needs-approval';
}
