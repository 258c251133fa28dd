import type { BrowserWindow } from 'electron';

/** In development F12 opens the tools. Installed, a slip onto the reload key doesn't cost what was being typed. */
export function watchWindowShortcuts({ webContents }: BrowserWindow, isPackaged: boolean) {
  webContents.on('before-input-event', (_event, { type, key, control, meta }) => {
    if (type !== 'keyDown') return;
    // Only the menu is kept from it: in a terminal that key searches the history.
    if (isPackaged) return webContents.setIgnoreMenuShortcuts(key.toLowerCase() === 'r' && (control || meta));
    if (key !== 'F12') return;
    if (webContents.isDevToolsOpened()) webContents.closeDevTools();
    else webContents.openDevTools({ mode: 'undocked' });
  });
}
