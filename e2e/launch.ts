import { fork } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { attach, portFile } from './attach.ts';

const root = join(import.meta.dirname, '..');

/** What the shell did that no page shows: a dialog, a notification, an address opened outside. */
export type ShellRecord = { what: string; detail: unknown };

interface LaunchOptions {
  /** The API of the service that the application talks to. */
  apiUrl?: string;
  /** A data folder to start in again; without one the run gets its own and leaves nothing behind. */
  dataFolder?: string;
  env?: NodeJS.ProcessEnv;
  /** Another application than ours, and its first document. */
  main?: string;
  document?: string;
}

export type Launched = Awaited<ReturnType<typeof launch>>;

/** Starts the built application on the stand-in of its shell and attaches Playwright to its page. */
export async function launch({
  apiUrl,
  dataFolder,
  env,
  main = 'dist/main/index.cjs',
  document,
}: LaunchOptions = {}) {
  const data = dataFolder ?? mkdtempSync(join(tmpdir(), 'orvelle-'));
  rmSync(portFile(data), { force: true });

  const startedAt = Date.now();
  const host = fork(join(root, main), [`--user-data-dir=${data}`], {
    execArgv: ['-r', join(root, 'standins/electron/register.cjs')],
    env: { ...process.env, PUBLIC_API_URL: apiUrl, STANDIN_DEBUG_PORT: '0', ...env },
  });
  const records: ShellRecord[] = [];
  host.on('message', (record) => records.push(record as ShellRecord));
  const exited = new Promise<number | null>((resolve) => host.once('exit', resolve));
  const endedEarly = exited.then((code) => {
    throw new Error(`The application ended with ${code} before it had shown a page`);
  });
  const { browser, page } = await Promise.race([attach(data, document), endedEarly]);

  return {
    host,
    browser,
    page,
    startedAt,
    dataFolder: data,
    records,
    exited,
    /** Plays the person where no page is: chooses a menu item, answers a dialog, quits. */
    act: (what: string, detail?: unknown) => void host.send({ what, detail }),
    async close() {
      if (host.connected) host.send({ what: 'quit' });
      const code = await exited;
      await browser.close();
      if (!dataFolder) rmSync(data, { recursive: true, force: true });
      return code;
    },
  };
}
