import { BrowserWindow, type WebContents } from 'electron';
import type { BridgePushes } from '../bridge/calls.ts';

/** Tells one page, unless it has gone. */
export function push<Push extends keyof BridgePushes>(
  page: WebContents,
  channel: Push,
  payload: BridgePushes[Push],
) {
  if (!page.isDestroyed()) page.send(channel, payload);
}

/** Tells every window that is open now. */
export function broadcast<Push extends keyof BridgePushes>(channel: Push, payload: BridgePushes[Push]) {
  for (const window of BrowserWindow.getAllWindows()) push(window.webContents, channel, payload);
}
