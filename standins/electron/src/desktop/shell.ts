import { spawn } from 'node:child_process';
import { dirname, join } from 'node:path';
import { app } from '../app/app.ts';
import { commonFlags } from '../browser/chromium-flags.ts';
import { chromiumProgram } from '../browser/find-chromium.mjs';
import { isHeadless, isWatched } from '../run-mode.ts';
import { record } from '../test-link.ts';

/** `xdg-open` ends with this where it finds nothing to open an address with. */
const NO_PROGRAM = 3;
/** It may run for as long as the browser that it has started. */
const STARTING_MS = 2_000;

/** Resolves to an empty text, or to what went wrong. */
function open(target: string): Promise<string> {
  record('open', target);
  if (isWatched) return Promise.resolve(''); // nothing leaves a test
  return new Promise((resolve) => {
    const opener = process.platform === 'darwin' ? 'open' : 'xdg-open';
    const child = spawn(opener, [target], { stdio: 'ignore', detached: true });
    child.on('error', () => resolve(openHere(target)));
    child.on('exit', (code) => {
      if (code === NO_PROGRAM) resolve(openHere(target));
      else resolve(code ? `${opener} failed (${code})` : '');
    });
    setTimeout(() => resolve(''), STARTING_MS).unref();
  });
}

/** On a system without a browser of its own: ours, apart from the application's pages and their cookies. */
function openHere(target: string) {
  if (isHeadless) {
    console.log(`To open: ${target}`);
    return '';
  }
  const dataFolder = join(app.getPath('userData'), 'Browser');
  // Nothing is said over the pipes. They make it end with us, however we end.
  spawn(chromiumProgram(), [...commonFlags(dataFolder), '--remote-debugging-pipe', target], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
  });
  return '';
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
