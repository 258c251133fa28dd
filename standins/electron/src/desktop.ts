// Small honest versions of what a desktop gives: they keep their state, report to the test (control.ts) and act on its word.
import { fork, spawn } from 'node:child_process';
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type {
  ForkOptions,
  MenuItemConstructorOptions,
  MessageBoxOptions,
  MessageBoxReturnValue,
  NotificationConstructorOptions,
  OpenDialogReturnValue,
  SaveDialogReturnValue,
} from 'electron';
import { app } from './app.ts';
import { answers, onAction, record } from './control.ts';
import { BrowserWindow } from './window.ts';

export class MenuItem {
  label: string;
  enabled: boolean;
  visible: boolean;
  checked: boolean;
  submenu?: Menu;
  constructor(readonly options: MenuItemConstructorOptions) {
    ({
      label: this.label = options.role ?? '',
      enabled: this.enabled = true,
      visible: this.visible = true,
      checked: this.checked = false,
    } = options);
    if (options.submenu)
      this.submenu =
        options.submenu instanceof Menu
          ? options.submenu
          : Menu.buildFromTemplate(options.submenu as MenuItemConstructorOptions[]);
  }
  get id() {
    return this.options.id;
  }
  click() {
    if (!this.enabled || !this.visible) throw new Error(`The menu item '${this.label}' can't be chosen`);
    if (this.options.type === 'checkbox') this.checked = !this.checked;
    if (this.options.role === 'quit') app.quit();
    this.options.click?.(this as any, BrowserWindow.getFocusedWindow() as any, {} as any);
  }
}

export class Menu {
  static #application: Menu | null = null;
  static buildFromTemplate(template: (MenuItemConstructorOptions | MenuItem)[]) {
    const menu = new Menu();
    for (const item of template) menu.append(item instanceof MenuItem ? item : new MenuItem(item));
    return menu;
  }
  static setApplicationMenu(menu: Menu | null) {
    Menu.#application = menu;
  }
  static getApplicationMenu() {
    return Menu.#application;
  }
  static shown: Menu | null = null;
  readonly items: MenuItem[] = [];
  append(item: MenuItem) {
    this.items.push(item);
  }
  popup() {
    Menu.shown = this;
    record(
      'menu',
      this.items.map((item) => item.label),
    );
  }
  closePopup() {
    Menu.shown = null;
  }
  getMenuItemById(id: string): MenuItem | null {
    for (const item of this.items) {
      const found = item.id === id ? item : item.submenu?.getMenuItemById(id);
      if (found) return found;
    }
    return null;
  }
  choose([label, ...rest]: string[]): void {
    const item = this.items.find((other) => other.label === label);
    if (!item) throw new Error(`No menu item '${label}'`);
    return rest.length ? item.submenu!.choose(rest) : item.click();
  }
}
onAction('menu', (path: string[]) => (Menu.shown ?? Menu.getApplicationMenu())?.choose(path));

export class Tray extends EventEmitter {
  static #all = new Set<Tray>();
  #menu: Menu | null = null;
  constructor(_image: unknown) {
    super();
    Tray.#all.add(this);
  }
  setContextMenu(menu: Menu | null) {
    this.#menu = menu;
  }
  setToolTip(text: string) {
    record('tray-tip', text);
  }
  setImage(_image: unknown) {}
  destroy() {
    Tray.#all.delete(this);
  }
  isDestroyed() {
    return !Tray.#all.has(this);
  }
  static act(path?: string[]) {
    for (const tray of Tray.#all)
      if (path) tray.#menu?.choose(path);
      else tray.emit('click', {});
  }
}
onAction('tray', Tray.act);

export class Notification extends EventEmitter {
  static #shown: Notification[] = [];
  static isSupported() {
    return true;
  }
  constructor(readonly options: NotificationConstructorOptions = {}) {
    super();
  }
  show() {
    Notification.#shown.push(this);
    record('notification', { title: this.options.title, body: this.options.body });
    this.emit('show', {});
  }
  close() {
    this.emit('close', {});
  }
  static act() {
    Notification.#shown.pop()?.emit('click', {});
  }
}
onAction('notification', Notification.act);

/** The next answer that the test has given; without one, the user has cancelled. */
const answer = async <T>(kind: string, args: unknown[], cancelled: T): Promise<T> => {
  record(kind, args.at(-1));
  return { ...cancelled, ...(answers.shift() as T) };
};
export const dialog = {
  showOpenDialog: (...args: unknown[]) =>
    answer<OpenDialogReturnValue>('open-dialog', args, { canceled: !answers.length, filePaths: [] }),
  showSaveDialog: (...args: unknown[]) =>
    answer<SaveDialogReturnValue>('save-dialog', args, { canceled: !answers.length, filePath: '' }),
  showMessageBox: (...args: unknown[]) =>
    answer<MessageBoxReturnValue>('message-box', args, {
      response: (args.at(-1) as MessageBoxOptions).cancelId ?? 0,
      checkboxChecked: false,
    }),
  showErrorBox: (title: string, content: string) => {
    record('error-box', { title, content });
    console.error(`${title}: ${content}`);
  },
};

const open = (target: string) =>
  new Promise<string>((resolve) => {
    record('open', target);
    if (process.send) return resolve(''); // a test looks on: nothing leaves the application
    spawn('xdg-open', [target], { stdio: 'ignore' })
      .on('error', (error) => resolve(error.message))
      .on('exit', (code) => resolve(code ? `xdg-open failed (${code})` : ''));
  });
export const shell = {
  openExternal: async (url: string) => {
    const error = await open(new URL(url).href);
    if (error) throw new Error(error);
  },
  openPath: open,
  showItemInFolder: (path: string) => void open(dirname(path)),
};

/** AES-256-GCM: nonce (12 bytes), tag (16), text. The key lies beside the data, so this keeps out other users only. */
export const safeStorage = {
  isEncryptionAvailable: () => app.isReady(),
  encryptString(text: string): Buffer {
    const nonce = randomBytes(12);
    const cipher = createCipheriv('aes-256-gcm', storageKey(), nonce);
    const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
    return Buffer.concat([nonce, cipher.getAuthTag(), body]);
  },
  decryptString(data: Buffer): string {
    const decipher = createDecipheriv('aes-256-gcm', storageKey(), data.subarray(0, 12), {
      authTagLength: 16,
    }).setAuthTag(data.subarray(12, 28));
    return Buffer.concat([decipher.update(data.subarray(28)), decipher.final()]).toString('utf8');
  },
};
function storageKey(): Buffer {
  const path = join(app.getPath('userData'), 'safe-storage.key');
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  try {
    writeFileSync(path, randomBytes(32), { flag: 'wx', mode: 0o600 });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
  }
  return readFileSync(path);
}

class NativeTheme extends EventEmitter {
  #source: 'system' | 'light' | 'dark' = 'system';
  get themeSource() {
    return this.#source;
  }
  set themeSource(source) {
    this.#source = source;
    for (const window of BrowserWindow.getAllWindows()) this.apply(window);
    this.emit('updated');
  }
  get shouldUseDarkColors() {
    return this.#source === 'dark';
  }
  apply(window: BrowserWindow) {
    const features = [{ name: 'prefers-color-scheme', value: this.#source === 'system' ? '' : this.#source }];
    window.webContents.command('Emulation.setEmulatedMedia', { features }).catch(() => {});
  }
}
export const nativeTheme = new NativeTheme();
app.on('browser-window-created', (_event, window) => nativeTheme.apply(window));

let clip = { text: '', html: '' }; // the application's own, apart from the page's navigator.clipboard
export const clipboard = {
  readText: () => clip.text,
  writeText: (text: string) => {
    clip = { text, html: '' };
  },
  readHTML: () => clip.html,
  write: ({ text = '', html = '' }: { text?: string; html?: string }) => {
    clip = { text, html };
  },
  clear: () => {
    clip = { text: '', html: '' };
  },
};

/** Its events (suspend, resume, lock-screen …) come from the test. */
export const powerMonitor = Object.assign(new EventEmitter(), {
  getSystemIdleTime: () => 0,
  isOnBatteryPower: () => false,
});
onAction('power', (event: string) => powerMonitor.emit(event));

// In the child, process.parentPort is what Electron gives: messages arrive as event.data.
const PARENT_PORT = `const port = process.parentPort = new (require('events'))(); port.postMessage = data => process.send(data); process.on('message', data => port.emit('message', { data, ports: [] }))`;
export const utilityProcess = {
  fork(path: string, args: string[] = [], { env, cwd, execArgv = [], serviceName }: ForkOptions = {}) {
    const prelude = `data:text/javascript,import { createRequire } from 'module'; const require = createRequire(process.execPath); ${PARENT_PORT}`;
    const child = fork(path, args, {
      env: env as NodeJS.ProcessEnv,
      cwd,
      execArgv: ['--import', prelude, ...execArgv],
      serialization: 'advanced',
    });
    const result = Object.assign(new EventEmitter(), {
      pid: child.pid,
      serviceName,
      postMessage: (data: any) => void child.send(data),
      kill: () => child.kill(),
    });
    child
      .on('message', (data) => result.emit('message', data))
      .on('spawn', () => result.emit('spawn'))
      .on('exit', (code) => result.emit('exit', code));
    return result;
  },
};
