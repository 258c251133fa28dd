import { fork } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';

const root = join(import.meta.dirname, '..');

/** What the shell did that no page shows: a dialog, a notification, an address opened outside. */
export type ShellRecord = { what: string; detail: unknown };

interface LaunchOptions {
  /** The API of the service that the application talks to. */
  apiUrl: string;
  /** A data folder to start in again; without one the run gets its own and leaves nothing behind. */
  dataFolder?: string;
  env?: NodeJS.ProcessEnv;
}

export type Launched = Awaited<ReturnType<typeof launch>>;

/** Starts the built application on the stand-in of its shell and attaches Playwright to its page. */
export async function launch({ apiUrl, dataFolder, env }: LaunchOptions) {
  const data = dataFolder ?? mkdtempSync(join(tmpdir(), 'orvelle-'));
  const portFile = join(data, 'Chromium', 'DevToolsActivePort');
  rmSync(portFile, { force: true });

  const host = fork(join(root, 'dist/main/index.cjs'), [`--user-data-dir=${data}`], {
    execArgv: ['-r', join(root, 'standins/electron/register.cjs')],
    env: { ...process.env, PUBLIC_API_URL: apiUrl, STANDIN_DEBUG_PORT: '0', ...env },
  });
  const records: ShellRecord[] = [];
  host.on('message', (record) => records.push(record as ShellRecord));
  const exited = new Promise<number | null>((resolve) => host.once('exit', resolve));
  const shell = {
    records,
    exited,
    /** Plays the person where no page is: chooses a menu item, answers a dialog, quits. */
    act: (what: string, detail?: unknown) => void host.send({ what, detail }),
  };

  const port = await until('the browser’s port', () => readFileSync(portFile, 'utf8').split('\n')[0]);
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const page = await until('the application’s page', () => findPage(browser, 'dist/renderer/index.html'));

  return {
    page,
    browser,
    dataFolder: data,
    ...shell,
    async close() {
      if (host.exitCode === null && host.signalCode === null) shell.act('quit');
      const code = await exited;
      await browser.close();
      if (!dataFolder) rmSync(data, { recursive: true, force: true });
      return code;
    },
  };
}

export const findPage = (browser: Browser, ending: string): Page | undefined =>
  browser
    .contexts()
    .flatMap((context) => context.pages())
    .find((page) =>
      page
        .url()
        .replace(/[?#].*$/s, '')
        .endsWith(ending),
    );

/** Asks again until there is an answer; for what announces itself by no event. */
export async function until<T>(what: string, get: () => T | Promise<T>): Promise<NonNullable<T>> {
  const end = Date.now() + 30_000;
  while (Date.now() < end) {
    const value = await Promise.resolve()
      .then(get)
      .catch(() => undefined);
    if (value) return value;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  throw new Error(`Nothing after 30 s: ${what}`);
}
