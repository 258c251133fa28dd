import { spawn } from 'node:child_process';
import { dirname, join } from 'node:path';
import { app } from '../app/app.ts';
import { commonFlags } from '../browser/chromium-flags.ts';
import { findChromium } from '../browser/find-chromium.ts';
import { isHeadless, isWatched } from '../run-mode.ts';
import { record } from '../test-link.ts';

/** Resolves to an empty text, or to what went wrong. */
function open(target: string): Promise<string> {
  record('open', target);
  if (isWatched) return Promise.resolve(''); // nothing leaves a test
  return new Promise((resolve) => {
    const opener = process.platform === 'darwin' ? 'open' : 'xdg-open';
    spawn(opener, [target], { stdio: 'ignore' })
      .on('error', () => resolve(openHere(target)))
      .on('exit', (code) => resolve(code ? `${opener} failed (${code})` : ''));
  });
}

/** On a system without a browser of its own: ours, apart from the application's pages and their cookies. */
function openHere(target: string) {
  if (isHeadless) {
    console.log(`To open: ${target}`);
    return '';
  }
  const browser = spawn(findChromium(), [...commonFlags(join(app.getPath('userData'), 'Browser')), target], {
    stdio: 'ignore',
  });
  process.once('exit', () => browser.kill());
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
