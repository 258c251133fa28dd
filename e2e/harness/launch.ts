import { fork, type StdioOptions } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { type SealedMachine, sealedMachine } from '@orvelle/cli-standin/sealed-machine.ts';
import type { WindowView } from '@orvelle/electron-standin/window-view.ts';
import type { Service } from '@orvelle/service-standin/service.ts';
import { applicationEnv } from './application-machine.ts';
import { attach, portFile, until } from './attach.ts';
import { keepPointerMoving } from './moving-pointer.ts';

const root = join(import.meta.dirname, '../..');
const execArgv = ['-r', join(root, 'standins/electron/register.cjs')];

/** Whether the host's output is shown. It is in the log file of the data folder in any case. */
const output = process.env.STANDIN_VERBOSE === '1' ? 'inherit' : 'ignore';
const stdio: StdioOptions = ['ignore', output, output, 'ipc'];

/** Deletes a data folder. It tries again, since the browser of a killed host goes on writing for a moment. */
export const removeDataFolder = (folder: string) =>
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

/** Something that happened outside the page: a dialog, a notification, an address opened in the browser. */
type ShellRecord = { what: string; detail: unknown };

interface LaunchOptions {
  /** The service that the application talks to. The page has its clock, also when a test moves that later. */
  service?: Pick<Service, 'origin' | 'clock'>;
  /** An address to talk to where no service answers. */
  apiUrl?: string;
  /** A data folder that stays after the run. Without one, the run gets a folder of its own and deletes it. */
  dataFolder?: string;
  /**
   * The home folder and programs that the application finds. By default both are empty, and
   * never those of this machine.
   */
  machine?: SealedMachine;
  env?: NodeJS.ProcessEnv;
  args?: string[];
  /** Another application than the built one, and its first document. */
  main?: string;
  document?: string;
  /**
   * Whether the pointer moves a little when the page changes under it, as a person's does. The page ignores what is
   * pressed under a resting one right after a change, and a test presses sooner than any person can.
   */
  hasMovingPointer?: boolean;
  /** How long to wait before Playwright attaches, since it then runs scripts of its own in the page. */
  unwatchedMs?: number;
}

export type Launched = Awaited<ReturnType<typeof launch>>;

/** Starts the built application on the stand-in of its shell and attaches Playwright to its page. */
export async function launch({
  service,
  apiUrl = service && `${service.origin}/api`,
  dataFolder,
  machine,
  env,
  args = [],
  main = 'dist/main/index.cjs',
  document,
  hasMovingPointer = false,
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

  /** Sends the shell something that it answers with a record of the same name. */
  async function ask(what: string, detail?: unknown) {
    const earlier = records.length;
    host.send({ what, detail });
    const answer = await until(what, () => records.slice(earlier).find((record) => record.what === what));
    return answer.detail;
  }
  /** The windows as a person would see them at this moment. */
  const windows = () => ask('windows') as Promise<WindowView[]>;

  if (service) {
    const { aheadMs, onDidSet } = service.clock;
    // This arrives before there is a page, so that already the page's first script reads the right time.
    if (aheadMs() !== 0) host.send({ what: 'clock', detail: aheadMs() });
    host.once(
      'exit',
      onDidSet(() => ask('clock', aheadMs())),
    );
  }

  const exited = new Promise<number | null>((settle) => host.once('exit', settle));
  const endedEarly = exited.then((code) => {
    throw new Error(
      `The application ended with ${code} before it had shown a page; STANDIN_VERBOSE=1 tells why`,
    );
  });
  const attached = setTimeout(unwatchedMs).then(() => attach(data, document));
  const { browser, page } = await Promise.race([attached, endedEarly]);
  if (hasMovingPointer) await keepPointerMoving(page);

  return {
    host,
    browser,
    page,
    startedAt,
    dataFolder: data,
    records,
    exited,
    /** Does what a person does outside the page: choose a menu item, follow a link, quit. */
    act: (what: string, detail?: unknown) => void host.send({ what, detail }),
    windows,
    /** Makes the next file dialog return this path. */
    async willPick(path: string) {
      host.send({ what: 'answer', detail: { filePaths: [path] } });
      // Calls of the page take another way to the host and could arrive before the path. Once this question
      // is answered, the path is there.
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

/** Starts the application a second time in a data folder where it runs already, and returns the exit code. */
export async function launchAgain(dataFolder: string, ...args: string[]) {
  const machine = sealedMachine();
  return launchWithoutPage({ dataFolder, machine, args }).finally(machine.remove);
}

/** Starts the application where it ends by itself without a page, and returns the exit code. */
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
