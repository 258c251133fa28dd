import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { product } from '@orvelle/config/product.ts';
import { BrowserWindow, nativeTheme } from 'electron';

const page = join(import.meta.dirname, '../renderer/index.html');

/** Whether an address is the application's own document, the only one that may talk to the host. */
export const isOwnPage = (url: string) => url.replace(/[?#].*$/s, '') === pathToFileURL(page).href;

export async function createMainWindow() {
  const window = new BrowserWindow({
    width: 1280,
    height: 820,
    minWidth: 800,
    minHeight: 560,
    show: false,
    title: product.name,
    backgroundColor: nativeTheme.shouldUseDarkColors ? '#0a0a0a' : '#fafafa',
    autoHideMenuBar: true,
    webPreferences: {
      preload: join(import.meta.dirname, 'preload.cjs'),
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
    },
  });
  window.once('ready-to-show', () => window.show());
  window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  window.webContents.on('will-navigate', (event) => {
    if (!isOwnPage(event.url)) event.preventDefault();
  });
  await window.loadFile(page);
}
