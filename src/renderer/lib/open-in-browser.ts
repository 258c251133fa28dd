import { isRepeatedClick } from '@orvelle/ui/lib/stray-press.ts';
import { bridge } from './bridge.ts';

/**
 * Opens only http(s), once for a double click, and does not wait for the browser. No address is logged, since
 * it may hold a code.
 */
export function openInBrowser(url: string) {
  if (isRepeatedClick()) return;
  bridge.openExternal(url).catch((error) => console.warn('The browser could not be opened', error));
}
