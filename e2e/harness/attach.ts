import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';

/** Connects Playwright to the page of a running application, started with `STANDIN_DEBUG_PORT=0`. */
export async function attach(dataFolder: string, document = 'dist/renderer/index.html') {
  const port = await until(
    'the browser’s port',
    () => readFileSync(portFile(dataFolder), 'utf8').split('\n')[0],
  );
  // Playwright never finds a page that leaves its first, empty document while it connects.
  await until('the document', () => isShown(port, document));
  // Downloads and the theme stay the host’s.
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, {
    noDefaults: true,
    isLocal: true, // a chosen file goes by its path: 5 MB through this port take ten seconds and more
  });
  const page = await until('the application’s page', () => findPage(browser, document));
  return { browser, page };
}

/** Chromium writes it when it starts; one left by an earlier run leads nowhere. */
export const portFile = (dataFolder: string) => join(dataFolder, 'Chromium', 'DevToolsActivePort');

async function isShown(port: string, document: string) {
  const targets: { url: string }[] = await (await fetch(`http://127.0.0.1:${port}/json/list`)).json();
  return targets.some(({ url }) => leadsTo(url, document));
}

const findPage = (browser: Browser, document: string): Page | undefined =>
  browser
    .contexts()
    .flatMap((context) => context.pages())
    .find((page) => leadsTo(page.url(), document));

const leadsTo = (url: string, document: string) => url.replace(/[?#].*$/s, '').endsWith(document);

/** Asks again until there is an answer; for what announces itself by no event. */
export async function until<T>(what: string, get: () => T | Promise<T>): Promise<NonNullable<T>> {
  const end = Date.now() + 30_000;
  while (Date.now() < end) {
    const value = await Promise.resolve()
      .then(get)
      .catch(() => undefined);
    if (value) return value;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  throw new Error(`Nothing after 30 s: ${what}`);
}
