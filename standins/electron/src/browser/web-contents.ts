import { EventEmitter } from 'node:events';
import { pathToFileURL } from 'node:url';
import type {
  BrowserWindowConstructorOptions,
  HandlerDetails,
  LoadFileOptions,
  Rectangle,
  WindowOpenHandlerResponse,
} from 'electron';
import { app } from '../app/app.ts';
import { createFromBuffer } from '../desktop/native-image.ts';
import { CLOCK_MOVED } from '../page/clock.ts';
import { ask } from '../preventable.ts';
import { onAction, record } from '../test-link.ts';
import type { PageOwner, PageTarget } from './chromium.ts';
import type { Params } from './devtools-pipe.ts';
import type { DownloadItem } from './download-item.ts';
import { ipcMain } from './ipc-main.ts';
import { PageChannel, type World } from './page-channel.ts';
import { PageNavigation } from './page-navigation.ts';
import { PRELOAD_WORLD, pageWorldScript, preloadWorldScript } from './page-scripts.ts';
import type { Session } from './session.ts';

type Command = [method: string, params?: Params];

/** A new window that a page has asked for, held until somebody takes it. */
export interface Popup {
  target: PageTarget;
  options: BrowserWindowConstructorOptions;
}

/**
 * A page and what the host can do with it. Events that only the stand-in's own window and theme need have
 * names that begin with a dash: `-page-event`, `-close-requested` and `-popup`.
 */
export class WebContents extends EventEmitter implements PageOwner {
  static #lastId = 0;
  static readonly #all = new Map<number, WebContents>();
  static getAllWebContents = () => [...WebContents.#all.values()];
  static fromId = (id: number) => WebContents.#all.get(id);

  /** What a test has done to the clock of all pages, also of those that open later. */
  static #clock?: Command;
  static async setClock(aheadMs: number) {
    const source = `document.dispatchEvent(new CustomEvent('${CLOCK_MOVED}', { detail: ${aheadMs} }))`;
    const clock: Command = ['Page.addScriptToEvaluateOnNewDocument', { source, runImmediately: true }];
    WebContents.#clock = clock;
    const told = WebContents.getAllWebContents().map((contents) => contents.command(...clock));
    await Promise.allSettled(told); // a page may be closed by now
  }

  readonly id = ++WebContents.#lastId;
  readonly session: Session;
  readonly #options: BrowserWindowConstructorOptions;
  readonly #arrival: Promise<PageTarget>;
  /** Settled when the preload script is in place. A document that loads before that would not have it. */
  readonly #prepared: Promise<void>;
  readonly #channel: PageChannel;
  readonly #navigation: PageNavigation;
  readonly #chromium;
  #target?: PageTarget;
  #isDestroyed = false;
  #isCrashed = false;
  #requestedWindow: Params = {};
  #openHandler: (details: HandlerDetails) => WindowOpenHandlerResponse = () => ({ action: 'allow' });

  constructor(session: Session, options: BrowserWindowConstructorOptions, popup?: PageTarget) {
    super();
    this.session = session;
    this.#options = options;
    this.#chromium = session.chromium;
    const frameId = () => this.#target?.targetId;
    this.#channel = new PageChannel(this.command, frameId, (message, world) =>
      this.#onMessage(message, world),
    );
    this.#navigation = new PageNavigation({
      contents: this,
      webRequest: session.webRequest,
      send: this.command,
      frameId,
      prepare: async (url) => {
        await Promise.all([this.#prepared, session.grantPermissions(this, url)]);
      },
    });
    this.#arrival = popup
      ? Promise.resolve(popup)
      : session.contextId.then((contextId) => this.#chromium.openPage(contextId));
    this.#prepared = this.#arrival.then(
      (target) => this.#prepare(target),
      () => this.gone(),
    );
    WebContents.#all.set(this.id, this);
    app.emit('web-contents-created', {}, this);
  }

  get mainFrame() {
    const { url } = this.#navigation;
    const origin = url.startsWith('file:') ? 'file://' : (URL.parse(url)?.origin ?? 'null');
    return {
      url,
      origin,
      name: '',
      parent: null,
      top: null,
      processId: this.id,
      routingId: 1,
      detached: false,
    };
  }
  getURL = () => this.#navigation.url;
  getUserAgent = () => app.userAgentFallback;
  isDestroyed = () => this.#isDestroyed;
  isCrashed = () => this.#isCrashed;
  isLoading = () => this.#navigation.isLoading;
  isLoadingMainFrame = () => this.#navigation.isLoading;

  setWindowOpenHandler(handler: (details: HandlerDetails) => WindowOpenHandlerResponse) {
    this.#openHandler = handler;
  }

  loadURL(url: string) {
    return this.#navigation.loadURL(url);
  }
  loadFile(path: string, { hash = '', search = '' }: LoadFileOptions = {}) {
    return this.loadURL(Object.assign(pathToFileURL(path), { hash, search }).href);
  }
  reload() {
    this.command('Page.reload').catch(() => {});
  }
  reloadIgnoringCache() {
    this.command('Page.reload', { ignoreCache: true }).catch(() => {});
  }
  stop() {
    this.command('Page.stopLoading').catch(() => {});
  }

  send(channel: string, ...args: unknown[]) {
    // Electron throws too if the host still uses a page that is gone.
    if (this.#isDestroyed) throw new TypeError('Object has been destroyed');
    this.#channel.post(['send', channel, args]);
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

  async capturePage(area?: Rectangle) {
    const clip = area && { ...area, scale: 1 };
    const { data } = await this.command('Page.captureScreenshot', { clip });
    return createFromBuffer(Buffer.from(data, 'base64'));
  }

  openDevTools = () => record('devtools');
  closeDevTools = () => {};
  isDevToolsOpened = () => false;
  setBackgroundThrottling = () => {}; // pages are never throttled here

  undo = () => this.#edit('undo');
  redo = () => this.#edit('redo');
  cut = () => this.#edit('cut');
  copy = () => this.#edit('copy');
  paste = () => this.#edit('paste');
  delete = () => this.#edit('delete');
  selectAll = () => this.#edit('selectAll');
  #edit(command: string) {
    this.executeJavaScript(`document.execCommand('${command}')`, true).catch(() => {});
  }

  /**
   * Sends this page a command of the DevTools protocol. Commands that come before the page is there wait for
   * it, and keep their order.
   */
  command = (method: string, params: Params = {}): Promise<any> =>
    this.#target
      ? this.#chromium.pipe.send(method, params, this.#target.sessionId)
      : this.#arrival.then(({ sessionId }) => this.#chromium.pipe.send(method, params, sessionId));

  /** Sends the browser itself a command about this page. */
  browserCommand = async (method: string, params: Params = {}): Promise<any> => {
    const { targetId } = this.#target ?? (await this.#arrival);
    return this.#chromium.pipe.send(method, { targetId, ...params });
  };

  close() {
    this.browserCommand('Target.closeTarget').catch(() => {}); // the page may be gone already
  }

  /**
   * Called when the page is gone: closed by the host or by a person, or lost with a browser that has ended.
   */
  gone() {
    if (this.#isDestroyed) return;
    if (this.#chromium.isGone) this.#onCrash('killed');
    this.#isDestroyed = true;
    WebContents.#all.delete(this.id);
    this.#navigation.abandon('ERR_FAILED');
    this.emit('destroyed');
  }

  downloading(item: DownloadItem) {
    this.session.receive(item, this);
  }

  opened(target: PageTarget) {
    const { url = 'about:blank', windowName: frameName = '', windowFeatures = [] } = this.#requestedWindow;
    const answer = this.#openHandler({
      url,
      frameName,
      features: windowFeatures.join(),
      disposition: windowFeatures.length > 0 ? 'new-window' : 'foreground-tab',
      referrer: { url: '', policy: 'default' },
    });
    if (answer.action === 'allow') {
      const { webPreferences } = this.#options;
      const options = { ...answer.overrideBrowserWindowOptions, webPreferences };
      this.emit('-popup', { target, options } satisfies Popup);
      return;
    }
    // The window is refused. Its page can't just stay held, since the page that has opened it would hang too.
    // So it goes on and closes itself, and can make no request until then.
    for (const method of ['Fetch.enable', 'Runtime.runIfWaitingForDebugger', 'Page.close']) {
      this.#chromium.pipe.send(method, {}, target.sessionId).catch(() => {});
    }
  }

  /**
   * Sends all commands at once. Chromium carries them out in this order, and a page that is
   * held starts with the last.
   */
  async #prepare(target: PageTarget) {
    this.#target = target;
    this.#chromium.adopt(target.targetId, this);
    this.#chromium.pipe.listen(target.sessionId, (method, params) => this.#onEvent(method, params));
    const { preload, additionalArguments } = this.#options.webPreferences ?? {};
    const preloads = this.session.getPreloadScripts().map(({ filePath }) => filePath);
    if (preload) preloads.push(preload);
    const commands: Command[] = [
      ['Page.enable'],
      ['Runtime.enable'],
      // While a protocol client is attached, Chromium parses a script again for the stack of every error in
      // it. Nobody reads those stacks here.
      ['Runtime.setMaxCallStackSizeToCapture', { size: 0 }],
      ['Fetch.enable', { patterns: [{ resourceType: 'Document' }, { urlPattern: 'file:*' }] }],
      ['Emulation.setUserAgentOverride', { userAgent: app.userAgentFallback }],
      ['Runtime.addBinding', { name: 'standinPost', executionContextName: PRELOAD_WORLD }],
      ['Page.addScriptToEvaluateOnNewDocument', { source: pageWorldScript() }],
      [
        'Page.addScriptToEvaluateOnNewDocument',
        { worldName: PRELOAD_WORLD, source: preloadWorldScript(preloads, additionalArguments) },
      ],
      ...(WebContents.#clock ? [WebContents.#clock] : []),
      ['Runtime.runIfWaitingForDebugger'],
    ];
    const answers = commands.map(([method, params]) => this.command(method, params));
    await Promise.all(answers).catch(() => {}); // the page may be closed by now
  }

  #onEvent(method: string, params: Params) {
    this.#channel.onEvent(method, params);
    this.#navigation.onEvent(method, params);
    switch (method) {
      case 'Page.loadEventFired':
        this.#isCrashed = false;
        // Only a page that a person has used can hold back its closing, see
        // https://github.com/whatwg/html/pull/6189. Code that is run as a person's own
        // makes it count as used.
        this.executeJavaScript('0', true).catch(() => {});
        return;
      case 'Page.javascriptDialogOpening': {
        const accept =
          params.type !== 'beforeunload' || this.#navigation.isLeaving || ask(this, '-close-requested');
        this.command('Page.handleJavaScriptDialog', { accept }).catch(() => {});
        return;
      }
      case 'Page.windowOpen':
        this.#requestedWindow = params; // the new page follows, in `opened`
        return;
      case 'Runtime.consoleAPICalled': {
        const message = params.args
          .map((argument: Params) => argument.value ?? argument.description)
          .join(' ');
        const level = params.type === 'log' ? 'info' : params.type;
        this.emit('console-message', { level, message });
        return;
      }
      case 'Inspector.targetCrashed':
        this.#onCrash('crashed');
    }
  }

  #onCrash(reason: 'crashed' | 'killed') {
    this.#isCrashed = true;
    this.#navigation.abandon('ERR_FAILED');
    const details = { reason, exitCode: 1 };
    this.emit('render-process-gone', {}, details);
    app.emit('render-process-gone', {}, this, details);
  }

  async #onMessage([kind, name, content, call]: any[], world: World) {
    if (kind === 'page-event') return void this.emit('-page-event', name, content);
    const event = {
      sender: this,
      senderFrame: this.mainFrame,
      frameId: 1,
      processId: this.id,
      type: 'frame',
    };
    if (kind === 'send') {
      const reply = (channel: string, ...args: unknown[]) =>
        this.#channel.post(['send', channel, args], world);
      ipcMain.emit(name, { ...event, ports: [], reply }, ...content);
      return;
    }
    try {
      this.#channel.post(['result', call, await ipcMain.answer(name, event, content)], world);
    } catch (error) {
      this.#channel.post(['error', call, `Error invoking remote method '${name}': ${error}`], world);
    }
  }
}

onAction('clock', async (aheadMs: number) => {
  await WebContents.setClock(aheadMs);
  record('clock');
});
