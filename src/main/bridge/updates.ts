import { app } from 'electron';
import { checkForUpdates, installUpdate } from '../updates/updater.ts';
import { type CallHandlers, handler, noInput } from './handle.ts';

export const updateCalls = {
  'updater:check': handler(noInput, () => checkForUpdates(app.isPackaged)),
  'updater:install': handler(noInput, () => installUpdate(app.isPackaged)),
} satisfies Partial<CallHandlers>;
