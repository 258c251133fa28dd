import { shortcutKey } from '@orvelle/utils/helpers/shortcut-key.ts';
import type { BrowserWindow } from 'electron';

/**
 * In development, F12 opens the developer tools. In an installed application the reload key does nothing, so
 * that a slip onto it does not cost what was being typed.
 */
export function watchWindowShortcuts({ webContents }: BrowserWindow, isPackaged: boolean) {
  webContents.on('before-input-event', (_event, input) => {
    if (input.type !== 'keyDown') return;
    // Only the menu is kept from the key. The page still gets it,
    // since in a terminal it searches the history.
    if (isPackaged) {
      const isReload = shortcutKey(input).toLowerCase() === 'r' && (input.control || input.meta);
      return webContents.setIgnoreMenuShortcuts(isReload);
    }
    if (input.key !== 'F12') return;
    if (webContents.isDevToolsOpened()) webContents.closeDevTools();
    else webContents.openDevTools({ mode: 'undocked' });
  });
}
