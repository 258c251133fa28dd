import { app } from 'electron';
import { checkForUpdates, installUpdate } from '../updates/updater.ts';
import { handle, noInput } from './handle.ts';

export function registerUpdateHandlers() {
  handle('updater:check', noInput, () => checkForUpdates(app.isPackaged));
  handle('updater:install', noInput, () => installUpdate(app.isPackaged));
}
