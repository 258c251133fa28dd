import type { BrowserWindow } from 'electron';

/** In development F12 opens the tools. Installed, a slip onto the reload key doesn't cost what was being typed. */
export function watchWindowShortcuts({ webContents }: BrowserWindow, isPackaged: boolean) {
  webContents.on('before-input-event', (event, { type, key, control, meta }) => {
    if (type !== 'keyDown') return;
    if (isPackaged && key.toLowerCase() === 'r' && (control || meta)) event.preventDefault();
    if (isPackaged || key !== 'F12') return;
    if (webContents.isDevToolsOpened()) webContents.closeDevTools();
    else webContents.openDevTools({ mode: 'undocked' });
  });
}
