import type { EventEmitter } from 'node:events';
import { setTimeout } from 'node:timers/promises';
import { ask } from '../preventable.ts';
import { EMPTY_PAGE } from './chromium-flags.ts';
import type { Params } from './devtools-pipe.ts';
import { errorOfReason, loadError } from './load-error.ts';
import type { WebRequest } from './web-request.ts';

type Load = { url: string; resolve(): void; reject(error: Error): void };

export interface NavigatedPage {
  /** Emits the events of navigation. */
  contents: EventEmitter & { id: number };
  webRequest: WebRequest;
  send(method: string, params?: Params): Promise<any>;
  frameId(): string | undefined;
  /** Has to be finished before a document loads. */
  prepare(url: string): Promise<void>;
}

/** Where a page's main frame is, where it is going, and who may stop it. */
export class PageNavigation {
  url = '';
  isLoading = false;
  /**
   * Whether the page is on its way to another document. It then asks before it unloads, just as it does when
   * its window is closed, and only this tells the two apart.
   */
  isLeaving = false;

  readonly #page: NavigatedPage;
  #load?: Load;
  #isAskedByPage = false;
  /** While an error page is shown: the address that could not be loaded, and the name of the error. */
  #unreachableUrl?: string;
  #failure?: string;

  constructor(page: NavigatedPage) {
    this.#page = page;
  }

  async loadURL(url: string): Promise<void> {
    await this.#page.prepare(url);
    await this.#hasBegun();
    this.abandon('ERR_ABORTED');
    this.#failure = undefined;
    const loaded = new Promise<void>((resolve, reject) => {
      this.#load = { url, resolve, reject };
    });
    loaded.catch(() => {}); // if the command below fails, nobody waits for this
    const { errorText, loaderId } = await this.#page.send('Page.navigate', { url });
    // An aborted load leads to no error page, whose loading would otherwise report the failure.
    if (errorText === 'net::ERR_ABORTED') throw this.#fail(errorText, url);
    this.#failure = errorText;
    if (loaderId) await loaded; // without a `loaderId`, only the hash has changed
  }

  /**
   * Waits for the empty page of a new window. If the application's page is asked for before that is there,
   * Chromium may lose its first events: its address, and what its preload script has sent.
   */
  async #hasBegun() {
    const hasAddress = async () => {
      const { frameTree } = await this.#page.send('Page.getFrameTree');
      return URL.canParse(frameTree.frame.url); // before the empty page, the address is ":"
    };
    while (!this.url && !(await hasAddress())) await setTimeout(5);
  }

  /** Rejects the `loadURL` that is still waiting, since the page will not finish loading. */
  abandon(reason: string) {
    const load = this.#load;
    this.#load = undefined;
    load?.reject(loadError(reason, load.url));
  }

  onEvent(method: string, params: Params) {
    const { contents } = this.#page;
    const frameId = params.frameId ?? params.frame?.id;
    const isMainFrame = frameId === undefined || frameId === this.#page.frameId();
    if (method === 'Fetch.requestPaused') {
      // The page may be gone by now.
      this.#onRequest(params, isMainFrame && params.resourceType === 'Document').catch(() => {});
      return;
    }
    if (!isMainFrame) return;
    switch (method) {
      case 'Page.frameRequestedNavigation':
        this.#isAskedByPage = params.disposition === 'currentTab';
        this.isLeaving = this.#isAskedByPage;
        return;
      case 'Page.frameStartedNavigating': {
        const isSameDocument = /sameDocument/i.test(params.navigationType);
        this.isLeaving = !isSameDocument;
        const details = { url: params.url, isSameDocument, isMainFrame: true };
        contents.emit('did-start-navigation', details, params.url, isSameDocument, true);
        return;
      }
      case 'Page.frameStartedLoading':
        this.isLoading = true;
        contents.emit('did-start-loading');
        return;
      case 'Page.frameStoppedLoading':
        this.isLoading = false;
        this.isLeaving = false;
        this.#isAskedByPage = false;
        contents.emit('did-stop-loading');
        return;
      case 'Page.frameNavigated':
        this.#onNavigated(params.frame);
        return;
      case 'Page.navigatedWithinDocument':
        this.url = params.url;
        contents.emit('did-navigate-in-page', {}, params.url, true);
        return;
      case 'Page.domContentEventFired':
        // The application hears nothing of the empty page with which its window began.
        if (this.url) contents.emit('dom-ready', {});
        return;
      case 'Page.loadEventFired':
        this.#onLoaded();
    }
  }

  #onNavigated({ url, urlFragment = '', unreachableUrl }: Params) {
    if (url.startsWith(EMPTY_PAGE)) return; // the empty page with which the window began
    this.isLeaving = false;
    this.#isAskedByPage = false;
    this.#unreachableUrl = unreachableUrl;
    if (unreachableUrl) return;
    this.url = url + urlFragment;
    this.#page.contents.emit('did-navigate', {}, this.url, 200, 'OK');
  }

  #onLoaded() {
    if (this.#unreachableUrl) {
      const unknown = this.#unreachableUrl.startsWith('file:') ? 'ERR_FILE_NOT_FOUND' : 'ERR_FAILED';
      this.#fail(this.#failure ?? unknown, this.#unreachableUrl);
    } else if (this.url) {
      const load = this.#load;
      this.#load = undefined;
      this.#page.contents.emit('did-finish-load');
      load?.resolve();
    }
  }

  #fail(errorText: string, url: string) {
    const error = loadError(errorText, url);
    const load = this.#load;
    this.#load = undefined;
    this.#page.contents.emit('did-fail-load', {}, error.errno, error.code, url, true);
    load?.reject(error);
    return error;
  }

  /**
   * Decides on a request that Chromium holds back. A document from the network comes here twice: before it is
   * requested, and when its headers have arrived. A file has no headers, and comes once.
   */
  async #onRequest(params: Params, isMainDocument: boolean) {
    if (params.responseStatusCode !== undefined || params.responseErrorReason)
      return this.#onResponse(params);
    const { requestId, request, redirectedRequestId } = params;
    const { url } = request;
    const { send } = this.#page;
    if (url.startsWith(EMPTY_PAGE)) {
      if (!this.url) return send('Fetch.continueRequest', { requestId });
      // The empty page stays in the history, but who goes back from the application's first page stays there.
      this.isLeaving = false;
      return send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    }
    if (isMainDocument) {
      this.#failure = undefined;
      if (!(await this.#mayGoTo(url, redirectedRequestId !== undefined))) {
        return send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      }
    }
    const { cancel, redirectURL } = await this.#page.webRequest.askBeforeRequest(this.#details(params));
    if (cancel) return send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
    const interceptResponse = !url.startsWith('file:');
    return send('Fetch.continueRequest', { requestId, interceptResponse, url: redirectURL });
  }

  /**
   * Asks the application about a redirect, and about an address to which the page itself wants to go. The
   * host's own `loadURL` and `reload` need no permission.
   */
  async #mayGoTo(url: string, isRedirect: boolean) {
    const { contents, prepare } = this.#page;
    if (!isRedirect && !this.#isAskedByPage) return true;
    const details = { url, isMainFrame: true, isSameDocument: false };
    this.isLeaving = ask(contents, isRedirect ? 'will-redirect' : 'will-navigate', details, url);
    if (this.isLeaving) await prepare(url);
    return this.isLeaving;
  }

  async #onResponse(params: Params) {
    const { requestId, responseStatusCode, responseStatusText = '', responseErrorReason } = params;
    const { send, webRequest } = this.#page;
    if (responseErrorReason) {
      this.#failure = errorOfReason(responseErrorReason);
      return send('Fetch.continueResponse', { requestId });
    }
    const responseHeaders: Record<string, string[]> = {};
    for (const { name, value } of params.responseHeaders) {
      responseHeaders[name] ??= [];
      responseHeaders[name].push(value);
    }
    const answer = await webRequest.askHeadersReceived({
      ...this.#details(params),
      statusCode: responseStatusCode,
      statusLine: `HTTP/1.1 ${responseStatusCode} ${responseStatusText}`.trim(),
      responseHeaders,
    });
    if (answer.cancel) return send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
    const isRedirect = responseHeaders.location ?? responseHeaders.Location;
    if (!answer.responseHeaders || isRedirect) return send('Fetch.continueResponse', { requestId });
    // Chromium has already read the policies in these headers. It follows changed ones only in an
    // answer that is made here.
    const { body, base64Encoded } = await send('Fetch.getResponseBody', { requestId });
    return send('Fetch.fulfillRequest', {
      requestId,
      responseCode: responseStatusCode,
      responseHeaders: headerList(answer.responseHeaders),
      body: base64Encoded ? body : Buffer.from(body).toString('base64'),
    });
  }

  #details({ request, frameId, resourceType }: Params) {
    const frame = frameId === this.#page.frameId() ? ('mainFrame' as const) : ('subFrame' as const);
    return {
      url: request.url as string,
      method: request.method as string,
      resourceType: resourceType === 'Document' ? frame : ('other' as const),
      referrer: (request.headers.Referer ?? '') as string,
      webContentsId: this.#page.contents.id,
      timestamp: Date.now(),
    };
  }
}

/** Leaves out the headers that describe how the body was sent, since it is already unpacked here. */
const headerList = (headers: Record<string, string | string[]>) =>
  Object.entries(headers)
    .filter(([name]) => !/^(content-encoding|content-length|transfer-encoding)$/i.test(name))
    .flatMap(([name, values]) => [values].flat().map((value) => ({ name, value })));
