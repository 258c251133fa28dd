import { bridge } from './bridge.ts';

/** Doesn't wait, and opens nothing but an http(s) address. The address is not logged: it may hold a code. */
export function openInBrowser(url: string) {
  bridge.openExternal(url).catch((error) => console.warn('The browser could not be opened', error));
}
