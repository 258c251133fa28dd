// What `import … from 'electron'` gives where Electron's binary isn't. The list below holds each part against Electron's own
// types: a member that no longer fits the real one doesn't compile. Inherited event methods are left out, and so are
// members that give whole windows: their types name the complete class.
import type { EventEmitter } from 'node:events';
import type * as Electron from 'electron';
import { app } from './app.ts';
import {
  clipboard,
  dialog,
  Menu,
  MenuItem,
  Notification,
  nativeTheme,
  powerMonitor,
  safeStorage,
  shell,
  Tray,
  utilityProcess,
} from './desktop.ts';
import { ipcMain } from './ipc.ts';
import { session } from './session.ts';
import { BrowserWindow, type WebContents } from './window.ts';

type Like<Mine, Real> = Pick<
  Real,
  Exclude<
    keyof Mine & keyof Real,
    keyof EventEmitter | 'webContents' | 'session' | 'mainFrame' | 'webRequest'
  >
>;
type Fits<Mine extends Like<Mine, Real>, Real> = Mine;

export type Checked = [
  Fits<typeof app, Electron.App>,
  Fits<BrowserWindow, Electron.BrowserWindow>,
  Fits<WebContents, Electron.WebContents>,
  Fits<typeof session.defaultSession, Electron.Session>,
  Fits<typeof session.defaultSession.webRequest, Electron.WebRequest>,
  Fits<typeof ipcMain, Electron.IpcMain>,
  Fits<typeof dialog, Electron.Dialog>,
  Fits<typeof shell, Electron.Shell>,
  Fits<typeof safeStorage, Electron.SafeStorage>,
  Fits<typeof nativeTheme, Electron.NativeTheme>,
  Fits<typeof clipboard, Electron.Clipboard>,
  Fits<typeof powerMonitor, Electron.PowerMonitor>,
];

export {
  app,
  BrowserWindow,
  clipboard,
  dialog,
  ipcMain,
  Menu,
  MenuItem,
  Notification,
  nativeTheme,
  powerMonitor,
  safeStorage,
  session,
  shell,
  Tray,
  utilityProcess,
};
