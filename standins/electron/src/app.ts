import { spawn, spawnSync } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { chmodSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:net';
import { homedir, tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import type { LoginItemSettings, Settings } from 'electron';
import { onAction, record } from './control.ts';
import { Session } from './session.ts';
import { ask, BrowserWindow } from './window.ts';

const main = resolve(process.argv[1] ?? '.');
const findPackage = (
  folder: string,
): { folder: string; name?: string; productName?: string; version?: string } => {
  try {
    return { folder, ...JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) };
  } catch {
    return dirname(folder) === folder ? { folder: dirname(main) } : findPackage(dirname(folder));
  }
};
const about = findPackage(dirname(main));
const config = process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
const option = (name: string) =>
  process.argv.find((arg) => arg.startsWith(`--${name}=`))?.slice(name.length + 3);

const HAND_OVER = `require('net').connect(process.argv[1]).on('error', () => process.exit(1)).end(process.argv[2])`;

class App extends EventEmitter {
  readonly isPackaged = false;
  name = about.productName ?? about.name ?? 'Electron';
  #paths = new Map<string, string>();
  #ready = false;
  #quitting = false;
  #lock?: Server;
  #protocols = new Set<string>();
  #login: Settings = {};
  #whenReady = new Promise<void>((resolve) =>
    setImmediate(() => {
      // so paths and listeners can be set before
      this.#ready = true;
      this.emit('ready', {}, {});
      resolve();
    }),
  );

  readonly commandLine = {
    hasSwitch: (name: string) =>
      process.argv.some((arg) => arg === `--${name}` || arg.startsWith(`--${name}=`)),
  };

  whenReady() {
    return this.#whenReady;
  }
  isReady() {
    return this.#ready;
  }
  getName() {
    return this.name;
  }
  setName(name: string) {
    this.name = name;
  }
  getVersion() {
    return about.version ?? '0.0.0';
  }
  getAppPath() {
    return about.folder;
  }
  getLocale() {
    return Intl.DateTimeFormat().resolvedOptions().locale;
  }

  setPath(name: string, path: string) {
    this.#paths.set(name, path);
  }
  getPath(name: string): string {
    const path =
      this.#paths.get(name) ??
      {
        home: homedir(),
        temp: tmpdir(),
        appData: config,
        exe: process.execPath,
        logs: join(config, this.name, 'logs'),
        userData: option('user-data-dir') ?? join(config, this.name),
        downloads: join(homedir(), 'Downloads'),
        documents: join(homedir(), 'Documents'),
      }[name];
    if (!path) throw new Error(`Failed to get '${name}' path`);
    return path;
  }

  /** before-quit, then each window's close, any of which may stop it; when all are gone will-quit, quit and the end. */
  quit() {
    if (this.#quitting || !ask(this, 'before-quit')) return;
    this.#quitting = true;
    const windows = BrowserWindow.getAllWindows();
    if (!windows.length) return this.windowsGone();
    const staying = windows.filter((window) => !window.mayClose());
    if (staying.length) this.#quitting = false;
    for (const window of windows) if (!staying.includes(window)) window.destroy();
  }
  windowsGone() {
    if (!this.#quitting) {
      if (!this.emit('window-all-closed')) this.quit();
    } else if (ask(this, 'will-quit')) {
      this.emit('quit', {}, 0);
      void this.exit(0);
    } else this.#quitting = false;
  }
  /** Chromium writes its storage when it's told to close, so it isn't just killed. */
  async exit(code = 0) {
    await Promise.all(
      Session.running.map((chromium) =>
        Promise.race([
          chromium
            .send('Browser.close')
            .catch(() => {})
            .then(() => chromium.exited),
          new Promise((done) => setTimeout(done, 5000)).then(() => chromium.process.kill('SIGKILL')),
        ]),
      ),
    );
    process.exit(code);
  }
  relaunch({ args = process.argv.slice(1) } = {}) {
    process.once('exit', () =>
      spawn(process.execPath, [...process.execArgv, ...args], { detached: true, stdio: 'ignore' }).unref(),
    );
  }

  /** The first instance listens on a socket in the data folder; a later one hands over its arguments there and gets false. */
  requestSingleInstanceLock(additionalData: Record<string, unknown> = {}): boolean {
    if (this.#lock) return true;
    const folder = this.getPath('userData');
    const path = join(folder, 'instance.sock');
    if (Buffer.byteLength(path) > 107) throw new Error(`Too long for a socket's path: ${path}`);
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const message = JSON.stringify([process.argv, process.cwd(), additionalData]);
    if (
      spawnSync(process.execPath, ['-e', HAND_OVER, path, message], {
        env: { ...process.env, NODE_OPTIONS: '' },
      }).status === 0
    )
      return false;
    rmSync(path, { force: true }); // nobody answers: left by an instance that was killed
    const lock = createServer((socket) => {
      let text = '';
      socket
        .setEncoding('utf8')
        .on('error', () => {})
        .on('data', (data) => {
          text += data;
        })
        .on('end', () => {
          const [argv, cwd, data] = JSON.parse(text);
          this.emit('second-instance', {}, argv, cwd, data);
        });
    })
      .on('error', () => {})
      .listen(path); // binds at once
    if (!lock.listening) return false;
    chmodSync(path, 0o600);
    this.#lock = lock.unref();
    return true;
  }
  hasSingleInstanceLock() {
    return this.#lock !== undefined;
  }
  releaseSingleInstanceLock() {
    this.#lock?.close();
    this.#lock = undefined;
  }

  // The system's settings stay as they are: a test sees what was asked for.
  setAsDefaultProtocolClient(protocol: string) {
    record('protocol-client', protocol);
    this.#protocols.add(protocol);
    return true;
  }
  removeAsDefaultProtocolClient(protocol: string) {
    return this.#protocols.delete(protocol);
  }
  isDefaultProtocolClient(protocol: string) {
    return this.#protocols.has(protocol);
  }
  setLoginItemSettings(settings: Settings) {
    record('login-item', settings);
    this.#login = settings;
  }
  getLoginItemSettings(): LoginItemSettings {
    const { openAtLogin = false } = this.#login;
    return {
      openAtLogin,
      wasOpenedAtLogin: false,
      wasOpenedAsHidden: false,
      restoreState: false,
      status: openAtLogin ? 'enabled' : 'not-registered',
      executableWillLaunchAtLogin: openAtLogin,
      launchItems: [],
    };
  }
}

export const app = new App();
onAction('quit', () => app.exit());
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => app.quit());
