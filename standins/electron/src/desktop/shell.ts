import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { isLoopbackOrigin } from '@orvelle/utils/origins.ts';
import { isHeadless, isWatched } from '../run-mode.ts';
import { record } from '../test-link.ts';
import { openInOwnBrowser } from './own-browser.ts';

/** The system's opener may run for as long as the browser that it has started. */
const STARTING_MS = 2_000;

/** Resolves to an empty text, or to what went wrong. */
async function open(target: string): Promise<string> {
  record('open', target);
  if (isWatched && process.env.STANDIN_BROWSER !== '1') return ''; // nothing leaves a test
  // The pages of this machine end in a link to the application, which no other browser could deliver.
  const isLocal = /^https?:/.test(target) && isLoopbackOrigin(new URL(target).origin);
  if (isLocal) return openHere(target);
  return new Promise((resolve) => {
    const opener = process.platform === 'darwin' ? 'open' : 'xdg-open';
    const child = spawn(opener, [target], { stdio: 'ignore', detached: true });
    child.on('error', () => resolve(openHere(target)));
    child.on('exit', (code) => resolve(code === 0 ? '' : openHere(target)));
    setTimeout(() => resolve(''), STARTING_MS).unref();
  });
}

/** The address is printed too: should this browser not come up either, it can be opened by hand. */
async function openHere(target: string): Promise<string> {
  console.log(`To open: ${target}`);
  if (isHeadless && !isWatched) return '';
  return openInOwnBrowser(target).then(
    () => '',
    (error: Error) => error.message,
  );
}

/** A plain object, so that an application can put functions of its own in the place of these. */
export const shell = {
  async openExternal(url: string) {
    const error = await open(new URL(url).href);
    if (error) throw new Error(error);
  },
  openPath: open,
  showItemInFolder: (path: string) => void open(dirname(path)),
  beep() {},
};
