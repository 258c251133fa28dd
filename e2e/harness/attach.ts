import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';

/** Connects Playwright to the page of a running application, started with `STANDIN_DEBUG_PORT=0`. */
export async function attach(dataFolder: string, document = 'dist/renderer/index.html') {
  const port = await until(
    'the browser’s port',
    () => readFileSync(portFile(dataFolder), 'utf8').split('\n')[0],
  );
  // The document has to be there first. Playwright never finds a page that leaves its first,
  // empty document while it connects.
  await until('the document', () => isShown(port, document));
  // Without Playwright's defaults, the host keeps its hold on downloads and on the theme.
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, {
    noDefaults: true,
    isLocal: true, // chosen files are passed by their path: sending 5 MB takes ten seconds and more
  });
  const page = await until('the application’s page', () => findPage(browser, document));
  page.setDefaultTimeout(UNTIL_MS);
  return { browser, page };
}

/**
 * The file in which Chromium notes its port when it starts. One that is left from an earlier run leads
 * nowhere.
 */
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

/**
 * Only what never comes takes so long, on however busy a machine. It is less than a test may take, so that the
 * test tells what was missing.
 */
export const UNTIL_MS = 120_000;

/** Asks again and again until there is an answer. For things that no event announces. */
export async function until<T>(what: string, get: () => T | Promise<T>): Promise<NonNullable<T>> {
  const end = Date.now() + UNTIL_MS;
  while (Date.now() < end) {
    const value = await Promise.resolve()
      .then(get)
      .catch(() => undefined);
    if (value) return value;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  throw new Error(`Nothing after ${UNTIL_MS / 1000} s: ${what}`);
}
