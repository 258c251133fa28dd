import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { isHttpUrl } from '@orvelle/utils/http-url.ts';
import { app, shell, type WebContents } from 'electron';
import { log } from '../log.ts';
import { isInternalNavigation } from '../security/internal-navigation.ts';

export type Page = 'index.html' | 'support.html';

/** Chromium's code for a load that was refused, or replaced by another. */
export const LOAD_ABORTED = -3;

/** A development run may take its pages from a server; an installed application can't be told to. */
export const devServerUrl = () => (!app.isPackaged && process.env.DESKTOP_RENDERER_URL) || undefined;

const fileUrl = (page: Page) => pathToFileURL(join(import.meta.dirname, '../renderer', page));

export function pageUrl(page: Page): URL {
  const server = devServerUrl();
  return server ? new URL(page, server.endsWith('/') ? server : `${server}/`) : fileUrl(page);
}

/** By default: whether an address is the interface's document, the only one that may talk to the host. */
export function isOwnPage(url: string, page: Page = 'index.html') {
  const server = devServerUrl();
  return isInternalNavigation(url, server, server ? undefined : fileUrl(page).href);
}

/** Holds a window to its page. It opens no other window either: a web address goes to the system's browser. */
export function lockToPage(contents: WebContents, page: Page, onRefused?: (url: string) => void) {
  contents.setWindowOpenHandler(({ url }) => {
    openInBrowser(url);
    return { action: 'deny' };
  });
  const refuseOthers = (event: Electron.Event<{ url: string; isMainFrame: boolean }>) => {
    if (!event.isMainFrame || isOwnPage(event.url, page)) return;
    event.preventDefault();
    onRefused?.(event.url);
  };
  contents.on('will-navigate', refuseOthers);
  contents.on('will-redirect', refuseOthers);
}

export function openInBrowser(url: string) {
  if (!isHttpUrl(url)) return;
  shell.openExternal(url).catch((error) => log.warn('desktop: could not open the browser', error));
}
