import { type ChildProcess, spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import type { Duplex } from 'node:stream';

export type Params = Record<string, any>;
type Pending = { resolve(value: any): void; reject(error: Error): void };

export const HEADLESS =
  process.env.STANDIN_HEADLESS !== '0' && (process.env.STANDIN_HEADLESS === '1' || !process.env.DISPLAY);
const PROGRAM = process.env.STANDIN_CHROMIUM ?? 'chromium';

const flags = (dataDir: string) => [
  `--user-data-dir=${dataDir}`,
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-background-timer-throttling', // a hidden window keeps working, as backgroundThrottling: false does
  '--disable-renderer-backgrounding',
  '--password-store=basic',
  '--allow-file-access-from-files', // or no <script type="module"> loads from a file: page
  ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []), // Chromium refuses its sandbox to root; the second keeps it from warning in each window
  ...(HEADLESS ? ['--headless=new'] : []),
];

/** One running Chromium and the DevTools protocol over its file descriptors 3 and 4: JSON texts ended by a NUL byte. */
export class Chromium extends EventEmitter {
  readonly process: ChildProcess;
  readonly exited: Promise<void>;
  #pending = new Map<number, Pending>();
  #listeners = new Map<string, (method: string, params: Params) => void>();
  #lastId = 0;
  #out: Duplex;

  constructor(readonly dataDir: string) {
    super();
    this.setMaxListeners(0); // one for each window
    const port = process.env.STANDIN_DEBUG_PORT; // a second door, for test tools that need one
    this.process = spawn(
      PROGRAM,
      [
        ...flags(dataDir),
        '--remote-debugging-pipe',
        '--no-startup-window',
        ...(port ? [`--remote-debugging-port=${port}`] : []),
      ],
      { stdio: ['ignore', 'ignore', process.env.STANDIN_VERBOSE ? 'inherit' : 'ignore', 'pipe', 'pipe'] },
    );
    this.exited = new Promise((resolve) => {
      const end = (why: Error) => {
        for (const { reject } of this.#pending.values()) reject(why);
        this.#pending.clear();
        this.emit('exit');
        resolve();
      };
      this.process.once('exit', (code) => end(new Error(`Chromium ended (${code})`)));
      this.process.once('error', end);
    });
    this.#out = this.process.stdio[3] as Duplex;
    this.#out.on('error', () => {}); // a broken pipe shows as the process's exit
    let parts: Buffer[] = [];
    (this.process.stdio[4] as Duplex)
      .on('data', (chunk: Buffer) => {
        for (let end; (end = chunk.indexOf(0)) >= 0; chunk = chunk.subarray(end + 1)) {
          parts.push(chunk.subarray(0, end));
          const text = (parts.length > 1 ? Buffer.concat(parts) : parts[0]!).toString();
          parts = [];
          this.#receive(JSON.parse(text));
        }
        if (chunk.length) parts.push(chunk);
      })
      .on('error', () => {});
  }

  send(method: string, params: Params = {}, sessionId?: string): Promise<any> {
    const id = ++this.#lastId;
    return new Promise((resolve, reject) => {
      this.#pending.set(id, { resolve, reject });
      this.#out.write(JSON.stringify({ id, method, params, sessionId }) + '\0');
    });
  }

  /** Events of one attached target; without a session, those of the browser itself. */
  listen(sessionId: string | undefined, listener: (method: string, params: Params) => void) {
    this.#listeners.set(sessionId ?? '', listener);
  }

  /** A window without tabs and address bar can only be asked for on the command line, which the running process takes over. */
  async openAppWindow(url: string) {
    await this.send('Browser.getVersion'); // once it answers it holds the data folder; before, the newcomer could take it
    spawn(PROGRAM, [...flags(this.dataDir), `--app=${url}`], { stdio: 'ignore' }).on('error', () => {});
  }

  #receive(message: {
    id?: number;
    method?: string;
    params?: Params;
    result?: any;
    error?: { message: string };
    sessionId?: string;
  }) {
    if (message.id === undefined) {
      this.#listeners.get(message.sessionId ?? '')?.(message.method!, message.params!);
      return;
    }
    const pending = this.#pending.get(message.id);
    this.#pending.delete(message.id);
    if (message.error) pending?.reject(new Error(message.error.message));
    else pending?.resolve(message.result);
  }
}
