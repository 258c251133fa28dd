import { fork, type StdioOptions } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { type SealedMachine, sealedMachine } from '@orvelle/cli-standin/sealed-machine.ts';
import type { WindowView } from '@orvelle/electron-standin/window-view.ts';
import { applicationEnv } from './application-machine.ts';
import { attach, portFile, until } from './attach.ts';

const root = join(import.meta.dirname, '../..');
const execArgv = ['-r', join(root, 'standins/electron/register.cjs')];

/** What the host says is in its log file too, in the data folder. `STANDIN_VERBOSE=1` shows it as it comes. */
const output = process.env.STANDIN_VERBOSE === '1' ? 'inherit' : 'ignore';
const stdio: StdioOptions = ['ignore', output, output, 'ipc'];

/** The browser of a host that was killed writes on for a moment. */
export const removeDataFolder = (folder: string) =>
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

/** What the shell did that no page shows: a dialog, a notification, an address opened outside. */
type ShellRecord = { what: string; detail: unknown };

interface LaunchOptions {
  /** The API of the service that the application talks to. */
  apiUrl?: string;
  /** A data folder to start in again; without one the run gets its own and leaves nothing behind. */
  dataFolder?: string;
  /** The home and programs that the application finds. Without one it gets an empty one, never this machine's. */
  machine?: SealedMachine;
  env?: NodeJS.ProcessEnv;
  args?: string[];
  /** Another application than ours, and its first document. */
  main?: string;
  document?: string;
  /** How long Playwright leaves it alone. Attached, it runs scripts of its own in the page. */
  unwatchedMs?: number;
}

export type Launched = Awaited<ReturnType<typeof launch>>;

/** Starts the built application on the stand-in of its shell and attaches Playwright to its page. */
export async function launch({
  apiUrl,
  dataFolder,
  machine,
  env,
  args = [],
  main = 'dist/main/index.cjs',
  document,
  unwatchedMs = 0,
}: LaunchOptions = {}) {
  const data = dataFolder ?? mkdtempSync(join(tmpdir(), 'orvelle-'));
  rmSync(portFile(data), { force: true });

  const home = machine ?? sealedMachine();
  const inherited = applicationEnv(home);

  const startedAt = Date.now();
  const host = fork(resolve(root, main), [`--user-data-dir=${data}`, ...args], {
    execArgv,
    stdio,
    env: { ...inherited, PUBLIC_API_URL: apiUrl, STANDIN_DEBUG_PORT: '0', ...env },
  });
  if (!machine) host.once('exit', home.remove);
  const records: ShellRecord[] = [];
  host.on('message', (record) => records.push(record as ShellRecord));
  const exited = new Promise<number | null>((settle) => host.once('exit', settle));
  const endedEarly = exited.then((code) => {
    throw new Error(
      `The application ended with ${code} before it had shown a page; STANDIN_VERBOSE=1 tells why`,
    );
  });
  const attached = setTimeout(unwatchedMs).then(() => attach(data, document));
  const { browser, page } = await Promise.race([attached, endedEarly]);

  /** The windows as a person would see them now. */
  async function windows() {
    const earlier = records.length;
    host.send({ what: 'windows' });
    const seen = await until('the windows', () =>
      records.slice(earlier).find(({ what }) => what === 'windows'),
    );
    return seen.detail as WindowView[];
  }

  return {
    host,
    browser,
    page,
    startedAt,
    dataFolder: data,
    records,
    exited,
    /** Plays the person where no page is: chooses a menu item, follows a link, quits. */
    act: (what: string, detail?: unknown) => void host.send({ what, detail }),
    windows,
    /** Has the next file dialog answered with this path. */
    async willPick(path: string) {
      host.send({ what: 'answer', detail: { filePaths: [path] } });
      // A call of the page goes another way and can overtake the answer. This question can't.
      await windows();
    },
    async close() {
      if (host.connected) host.send({ what: 'quit' });
      const code = await exited;
      await browser.close();
      if (!dataFolder) removeDataFolder(data);
      return code;
    },
  };
}

/** Starts the application beside one that runs in this data folder, and answers its exit code. */
export async function launchAgain(dataFolder: string, ...args: string[]) {
  const machine = sealedMachine();
  return launchWithoutPage({ dataFolder, machine, args }).finally(machine.remove);
}

/** For a start that ends by itself. Answers its exit code. */
export async function launchWithoutPage(
  options: LaunchOptions & { dataFolder: string; machine: SealedMachine },
) {
  const { dataFolder, machine, args = [], main = 'dist/main/index.cjs' } = options;
  const host = fork(resolve(root, main), [`--user-data-dir=${dataFolder}`, ...args], {
    execArgv,
    stdio,
    env: applicationEnv(machine),
  });
  const [code] = await once(host, 'exit');
  return code as number | null;
}
