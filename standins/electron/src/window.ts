import { randomUUID } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type {
  BrowserWindowConstructorOptions,
  HandlerDetails,
  Rectangle,
  WindowOpenHandlerResponse,
} from 'electron';
import { app } from './app.ts';
import { type Chromium, HEADLESS, type Params } from './chromium.ts';
import { ipcMain } from './ipc.ts';
import { Session } from './session.ts';
import { decode, encode } from './wire.ts';

// Built beside this file: they run in the page, not here.
const pageWorld = readFileSync(join(import.meta.dirname, 'page-world.js'), 'utf8');
const preloadWorld = readFileSync(join(import.meta.dirname, 'preload-world.js'), 'utf8');

const WORLD = 'preload';
const withoutHash = (url: string) => url.replace(/#.*/s, '');

/** An event whose listeners can call preventDefault; says whether none did. */
export function ask(emitter: EventEmitter, name: string, details: object = {}, ...rest: unknown[]): boolean {
  const event = {
    ...details,
    defaultPrevented: false,
    preventDefault() {
      this.defaultPrevented = true;
    },
  };
  emitter.emit(name, event, ...rest);
  return !event.defaultPrevented;
}

type Opening = { sessionId: string; targetId: string; url?: string };
type World = { id: string; input: Promise<string> }; // the preload world of one document, and its element that takes files

let shelf: string | undefined; // in memory where there is such a folder
function makeShelf() {
  const folder = mkdtempSync(join(existsSync('/dev/shm') ? '/dev/shm' : tmpdir(), 'standin-'));
  process.once('exit', () => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

export class WebContents extends EventEmitter {
  static #lastId = 0;
  readonly id = ++WebContents.#lastId;
  readonly mainFrame = {
    url: '',
    get origin() {
      return this.url.startsWith('file:') ? 'file://' : new URL(this.url).origin;
    },
  };
  readonly #chromium: Chromium;
  readonly #target: Promise<Opening>;
  #closed = false;
  #targetId?: string;
  #world?: World; // of the document now shown
  #worlds = new Map<number, World>();
  #ownNavigation?: string;
  #windowOpen: Params = {};
  #loading?: { resolve(): void; reject(error: Error): void };
  #openHandler: (details: HandlerDetails) => WindowOpenHandlerResponse = () => ({ action: 'allow' });

  constructor(
    readonly window: BrowserWindow,
    readonly session: Session,
    readonly options: BrowserWindowConstructorOptions,
    popup?: Opening,
  ) {
    super();
    this.#chromium = session.chromium;
    this.#ownNavigation = popup?.url;
    this.#target = (popup ? Promise.resolve(popup) : this.#open()).then((target) => this.#prepare(target));
    this.#target.catch(() => this.gone());
    this.#chromium.once('exit', () => this.gone());
  }

  getURL() {
    return this.mainFrame.url;
  }
  isDestroyed() {
    return this.#closed;
  }
  setWindowOpenHandler(handler: (details: HandlerDetails) => WindowOpenHandlerResponse) {
    this.#openHandler = handler;
  }

  async loadURL(url: string): Promise<void> {
    const { sessionId } = await this.#target;
    this.#ownNavigation = withoutHash(new URL(url).href);
    await this.session.decidePermissions(this, url);
    this.#loading?.reject(new Error(`ERR_ABORTED (-3) loading '${this.getURL()}'`));
    const loaded = new Promise<void>((resolve, reject) => {
      this.#loading = { resolve, reject };
    });
    loaded.catch(() => {}); // nobody waits for it after an error here
    const { errorText, loaderId } = await this.#chromium.send('Page.navigate', { url }, sessionId);
    if (errorText) {
      const code = errorText.replace('net::', '');
      throw Object.assign(new Error(`${code} loading '${url}'`), { code, url });
    }
    if (loaderId) await loaded; // without one, only the hash has changed
  }

  send(channel: string, ...args: unknown[]) {
    if (this.#world) this.#receive(this.#world, ['send', channel, args]);
  }

  async executeJavaScript(code: string, userGesture = false): Promise<any> {
    const { result, exceptionDetails } = await this.command('Runtime.evaluate', {
      expression: code,
      awaitPromise: true,
      returnByValue: true,
      userGesture,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  /** A command of the DevTools protocol for this page. */
  async command(method: string, params: Params = {}): Promise<any> {
    const { sessionId } = await this.#target;
    return this.#chromium.send(method, params, sessionId);
  }

  async destroy() {
    const { targetId } = await this.#target;
    await this.#chromium.send('Target.closeTarget', { targetId });
  }

  async place(bounds: Params) {
    const { targetId } = await this.#target;
    const { windowId } = await this.#chromium.send('Browser.getWindowForTarget', { targetId });
    await this.#chromium.send('Browser.setWindowBounds', { windowId, bounds });
  }

  /** The page's target is gone: closed by us, by its user or by a crash. */
  gone() {
    if (this.#closed) return;
    this.#closed = true;
    if (this.#targetId) Session.pages.delete(this.#targetId);
    this.#loading?.reject(new Error('The window was closed while loading'));
    this.emit('destroyed');
  }

  /** The page has asked for another window, which is held until we answer. */
  opened(sessionId: string, { targetId }: Params) {
    const { url = 'about:blank', windowName: frameName = '', windowFeatures = [] } = this.#windowOpen;
    const answer = this.#openHandler({
      url,
      frameName,
      features: windowFeatures.join(),
      disposition: 'new-window',
      referrer: { url: '', policy: 'default' },
    });
    if (answer.action === 'allow') {
      new BrowserWindow(
        { ...answer.overrideBrowserWindowOptions, webPreferences: this.options.webPreferences },
        { sessionId, targetId, url },
      );
      return;
    }
    // A held page holds its opener too, so it goes on, but without a single request.
    for (const method of ['Fetch.enable', 'Runtime.runIfWaitingForDebugger', 'Page.close'])
      this.#chromium.send(method, {}, sessionId).catch(() => {});
  }

  async #open(): Promise<Opening> {
    const { width = 800, height = 600, x: left, y: top } = this.options;
    const browserContextId = await this.session.contextId;
    const appWindow = !HEADLESS && !browserContextId;
    const mark = `file:///dev/null?${this.id}`; // by its address the window opened on the command line is known
    return new Promise((resolve, reject) => {
      let targetId: string | undefined;
      const arrived: Opening[] = [];
      const look = () => {
        const mine = arrived.find((page) => page.targetId === targetId);
        if (!mine) return;
        this.#chromium.off('page', take);
        resolve(mine);
      };
      const take = (sessionId: string, info: Params) => {
        arrived.push({ sessionId, targetId: info.targetId });
        if (appWindow && info.url === mark) targetId = info.targetId;
        look();
      };
      this.#chromium.on('page', take);
      if (appWindow) this.#chromium.openAppWindow(mark).catch(reject);
      else
        this.#chromium
          .send('Target.createTarget', {
            url: 'about:blank',
            newWindow: true,
            browserContextId,
            width,
            height,
            left,
            top,
          })
          .then((result) => {
            targetId = result.targetId;
            look();
          }, reject);
    });
  }

  async #prepare(target: Opening): Promise<Opening> {
    const { sessionId, targetId } = target;
    const { preload, additionalArguments = [] } = this.options.webPreferences ?? {};
    const send = (method: string, params: Params = {}) => this.#chromium.send(method, params, sessionId);
    const about = {
      platform: process.platform,
      arch: process.arch,
      versions: process.versions,
      argv: additionalArguments,
      type: 'renderer',
      sandboxed: true,
      contextIsolated: true,
    };
    this.#targetId = targetId;
    Session.pages.set(targetId, this);
    this.#chromium.listen(sessionId, (method, params) => this.#onEvent(method, params));
    // All are sent at once and carried out in this order; the page starts with the last.
    await Promise.all([
      send('Page.enable'),
      send('Runtime.enable'),
      send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] }),
      send('Runtime.addBinding', { name: 'standinPost', executionContextName: WORLD }),
      send('Page.addScriptToEvaluateOnNewDocument', { source: pageWorld }),
      send('Page.addScriptToEvaluateOnNewDocument', {
        worldName: WORLD,
        source: `if (window === window.parent) {\n${preloadWorld}\n(function (require, module, exports, process) {${preload ? readFileSync(preload, 'utf8') : ''}\n})(preloadRequire, { exports: {} }, {}, ${JSON.stringify(about)}) }`,
      }),
      send('Runtime.runIfWaitingForDebugger'),
    ]);
    return target;
  }

  #receive(world: World, message: unknown[]) {
    const large: Uint8Array[] = [];
    const text = encode(message, large); // now: the caller may change the value afterwards
    const file = large.length ? join((shelf ??= makeShelf()), randomUUID()) : undefined;
    if (file) writeFileSync(file, Buffer.concat(large), { flag: 'wx', mode: 0o600 });
    world.input = world.input.then((objectId) => {
      if (file) this.command('DOM.setFileInputFiles', { files: [file], objectId }).catch(() => {});
      this.command('Runtime.callFunctionOn', {
        functionDeclaration: 'function (...message) { return standinReceive(...message) }',
        awaitPromise: !!file,
        uniqueContextId: world.id,
        arguments: [{ value: text }, { value: !!file }],
      })
        .catch(() => {})
        .finally(() => {
          if (file) rmSync(file, { force: true });
        }); // fails if its document has gone meanwhile
      return objectId;
    });
  }

  #onEvent(method: string, params: Params) {
    switch (method) {
      case 'Runtime.executionContextCreated': {
        const { id, uniqueId, name, auxData } = params.context;
        if (name !== WORLD || auxData.frameId !== this.#targetId) return;
        const input = this.command('Runtime.evaluate', {
          expression: 'standinInput',
          uniqueContextId: uniqueId,
        });
        this.#world = {
          id: uniqueId,
          input: input.then(
            ({ result }) => result.objectId,
            () => '',
          ),
        };
        this.#worlds.set(id, this.#world);
        return;
      }
      case 'Runtime.executionContextsCleared':
        this.#worlds.clear();
        this.#world = undefined;
        return;
      case 'Runtime.bindingCalled':
        return this.#onMessage(this.#worlds.get(params.executionContextId), params.payload);
      case 'Runtime.consoleAPICalled':
        this.emit('console-message', {
          level: params.type,
          message: params.args.map((arg: Params) => arg.value ?? arg.description).join(' '),
        });
        return;
      case 'Page.frameNavigated':
        if (!params.frame.parentId)
          this.emit(
            'did-navigate',
            {},
            (this.mainFrame.url = params.frame.url + (params.frame.urlFragment ?? '')),
          );
        return;
      case 'Page.windowOpen':
        this.#windowOpen = params;
        return; // the new window's target comes next
      case 'Page.navigatedWithinDocument':
        if (params.frameId === this.#targetId) this.mainFrame.url = params.url;
        return;
      case 'Page.loadEventFired':
        this.#ownNavigation = undefined;
        this.executeJavaScript('0', true).catch(() => {}); // counts as used, or beforeunload can't hold a close back
        this.#loading?.resolve();
        this.emit('did-finish-load');
        return;
      case 'Page.javascriptDialogOpening': {
        const accept =
          params.type !== 'beforeunload' || this.#ownNavigation !== undefined || this.window.mayClose();
        this.command('Page.handleJavaScriptDialog', { accept }).catch(() => {});
        return;
      }
      case 'Fetch.requestPaused':
        this.#onRequest(params).catch(() => {});
        return;
      case 'Inspector.targetCrashed':
        this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 });
    }
  }

  async #onMessage(world: World | undefined, payload: string) {
    if (!world) return; // only the main frame's preload world is listened to
    const [kind, channel, content, call] = decode(payload);
    if (kind === 'window') return this.window.moved(channel, content);
    const event = { sender: this, senderFrame: { ...this.mainFrame }, frameId: 1, processId: 1 };
    if (kind === 'send') {
      ipcMain.emit(
        channel,
        { ...event, reply: (name: string, ...args: unknown[]) => this.send(name, ...args) },
        ...content,
      );
      return;
    }
    try {
      this.#receive(world, ['result', call, await ipcMain.answer(channel, event, content)]);
    } catch (error) {
      this.#receive(world, ['error', call, `Error invoking remote method '${channel}': ${error}`]);
    }
  }

  /** Each document passes here twice: before it's asked for and when its headers are there. This holds for file: too. */
  async #onRequest({
    requestId,
    request,
    frameId,
    responseStatusCode,
    responseErrorReason,
    responseHeaders,
    redirectedRequestId,
  }: Params) {
    const main = frameId === this.#targetId;
    const { url } = request;
    if (responseErrorReason) return this.command('Fetch.continueResponse', { requestId });
    if (responseStatusCode === undefined) {
      const own = this.#ownNavigation === withoutHash(url);
      const stay =
        main &&
        !own &&
        !ask(this, redirectedRequestId ? 'will-redirect' : 'will-navigate', { url, isMainFrame: true }, url);
      if (stay) return this.command('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      if (main && !own) await this.session.decidePermissions(this, url);
      return this.command('Fetch.continueRequest', { requestId, interceptResponse: true });
    }
    const before: Record<string, string[]> = {};
    for (const { name, value } of responseHeaders) (before[name] ??= []).push(value);
    const after = await this.session.headers({
      url,
      method: request.method,
      resourceType: main ? 'mainFrame' : 'subFrame',
      statusCode: responseStatusCode,
      statusLine: `HTTP/1.1 ${responseStatusCode}`,
      responseHeaders: before,
      webContentsId: this.id,
      timestamp: Date.now(),
    });
    return this.command('Fetch.continueResponse', {
      requestId,
      responseCode: responseStatusCode,
      responseHeaders: Object.entries(after).flatMap(([name, values]) =>
        [values].flat().map((value) => ({ name, value })),
      ),
    });
  }
}

export class BrowserWindow extends EventEmitter {
  static #lastId = 0;
  static #all = new Map<number, BrowserWindow>();
  static #focused: BrowserWindow | null = null;
  static getAllWindows() {
    return [...BrowserWindow.#all.values()];
  }
  static getFocusedWindow() {
    return BrowserWindow.#focused;
  }
  static fromId(id: number) {
    return BrowserWindow.#all.get(id) ?? null;
  }
  static fromWebContents(contents: { id: number }) {
    return BrowserWindow.getAllWindows().find((window) => window.webContents.id === contents.id) ?? null;
  }

  readonly id = ++BrowserWindow.#lastId;
  readonly webContents: WebContents;
  #bounds: Rectangle;
  #visible: boolean;
  #destroyed = false;
  #closeAllowed = false;

  constructor(options: BrowserWindowConstructorOptions = {}, popup?: Opening) {
    super();
    if (!app.isReady()) throw new Error('Cannot create BrowserWindow before app is ready');
    const {
      nodeIntegration,
      contextIsolation,
      sandbox,
      partition = '',
      session,
    } = options.webPreferences ?? {};
    if (nodeIntegration || contextIsolation === false || sandbox === false)
      throw new Error('The stand-in has sandboxed, isolated pages only');
    const { width = 800, height = 600, x = 40, y = 40, show = true } = options;
    this.#bounds = { x, y, width, height };
    this.#visible = show;
    this.webContents = new WebContents(
      this,
      (session as unknown as Session) ?? Session.fromPartition(partition),
      options,
      popup,
    );
    BrowserWindow.#all.set(this.id, this);
    this.webContents.once('did-finish-load', () => this.emit('ready-to-show'));
    this.webContents.once('destroyed', () => {
      this.#destroyed = true;
      BrowserWindow.#all.delete(this.id);
      if (BrowserWindow.#focused === this) BrowserWindow.#focused = null;
      this.emit('closed');
      if (!BrowserWindow.#all.size) app.windowsGone();
    });
    this.#place(this.#bounds);
    if (!show) this.#place({ windowState: 'minimized' });
    app.emit('browser-window-created', {}, this);
  }

  loadURL(url: string) {
    return this.webContents.loadURL(url);
  }
  loadFile(path: string, { hash = '', search = '' } = {}) {
    return this.loadURL(Object.assign(pathToFileURL(path), { hash, search }).href);
  }

  getBounds() {
    return { ...this.#bounds };
  }
  setBounds(bounds: Partial<Rectangle>) {
    this.#place((this.#bounds = { ...this.#bounds, ...bounds }));
  }
  getSize() {
    return [this.#bounds.width, this.#bounds.height];
  }
  setSize(width: number, height: number) {
    this.setBounds({ width, height });
  }
  getPosition() {
    return [this.#bounds.x, this.#bounds.y];
  }
  setPosition(x: number, y: number) {
    this.setBounds({ x, y });
  }
  isVisible() {
    return this.#visible;
  }
  isDestroyed() {
    return this.#destroyed;
  }
  isFocused() {
    return BrowserWindow.#focused === this;
  }
  focus() {
    this.webContents.command('Page.bringToFront').catch(() => {});
  }
  minimize() {
    this.#place({ windowState: 'minimized' });
    this.emit('minimize');
  }
  restore() {
    this.#place({ windowState: 'normal' });
    this.emit('restore');
  }

  /** Chromium can't take a window off the screen and keep its page, so a hidden one is a minimized one. */
  hide() {
    this.#show(false);
  }
  show() {
    this.#show(true);
    this.focus();
  }
  #show(visible: boolean) {
    if (this.#visible === visible) return;
    this.#visible = visible;
    this.#place({ windowState: visible ? 'normal' : 'minimized' });
    this.emit(visible ? 'show' : 'hide');
  }

  close() {
    if (!this.#destroyed && this.mayClose()) this.destroy();
  }
  destroy() {
    this.#closeAllowed = true;
    this.webContents.destroy().catch(() => {}); // gone already
  }
  /** Asked once: by close(), or when the user closes the window. */
  mayClose() {
    return (this.#closeAllowed ||= ask(this, 'close'));
  }

  moved(type: string, bounds: Rectangle) {
    if (type === 'focus') BrowserWindow.#focused = this;
    if (type === 'blur' && BrowserWindow.#focused === this) BrowserWindow.#focused = null;
    if (bounds.width) this.#bounds = bounds; // a page that has just begun knows none
    this.emit(type);
  }

  #place({ x, y, ...rest }: Params) {
    const bounds = x === undefined ? rest : { left: x, top: y, ...rest };
    this.webContents.place(bounds).catch(() => {}); // closed meanwhile
  }
}
