import { EventEmitter } from 'node:events';
import { join } from 'node:path';
import type { Session as RealSession, WebContents as RealWebContents, WebRequestFilter } from 'electron';
import { app } from './app.ts';
import { Chromium, type Params } from './chromium.ts';
import type { WebContents } from './window.ts';

type HeadersListener = Parameters<RealSession['webRequest']['onHeadersReceived']>[0] & {};
type CheckHandler = Parameters<RealSession['setPermissionCheckHandler']>[0];
type RequestHandler = Parameters<RealSession['setPermissionRequestHandler']>[0];

// Electron's name of a permission → Chromium's
const PERMISSIONS = {
  notifications: 'notifications',
  geolocation: 'geolocation',
  media: 'camera',
  midi: 'midi',
  'clipboard-read': 'clipboard-read',
  'idle-detection': 'idle-detection',
  'window-management': 'window-management',
  'storage-access': 'storage-access',
} as const;

/** The cookies, storage and permissions that some windows share. */
export class Session extends EventEmitter {
  static #all = new Map<string, Session>();
  static readonly pages = new Map<string, WebContents>(); // by target id
  static get running() {
    return [...Session.#all.values()]
      .map((session) => session.#chromium)
      .filter((chromium) => chromium !== undefined);
  }

  /** '' is the default one; 'persist:name' has a data folder, so a Chromium, of its own; any other lives in memory. */
  static fromPartition(partition: string): Session {
    const session = Session.#all.get(partition) ?? new Session(partition);
    Session.#all.set(partition, session);
    return session;
  }

  #chromium?: Chromium;
  #contextId?: Promise<string | undefined>;
  #onHeaders?: HeadersListener | null;
  #check: CheckHandler = null;
  #request: RequestHandler = null;

  private constructor(readonly partition: string) {
    super();
  }

  readonly webRequest = {
    /** Asked for documents only, and for each of them. */
    onHeadersReceived: (
      filter: WebRequestFilter | HeadersListener | null,
      listener?: HeadersListener | null,
    ) => {
      if (listener !== undefined) throw new Error('The stand-in knows no filter for onHeadersReceived');
      this.#onHeaders = filter as HeadersListener | null;
    },
  };
  setPermissionCheckHandler(handler: CheckHandler) {
    this.#check = handler;
  }
  setPermissionRequestHandler(handler: RequestHandler) {
    this.#request = handler;
  }

  get storagePath(): string | null {
    const name = this.partition.match(/^persist:(.*)/)?.[1];
    return name !== undefined
      ? join(app.getPath('userData'), 'Partitions', encodeURIComponent(name))
      : this.partition
        ? null
        : join(app.getPath('userData'), 'Chromium');
  }

  get chromium(): Chromium {
    if (this.storagePath === null) return Session.fromPartition('').chromium;
    if (!this.#chromium) {
      const chromium = (this.#chromium = new Chromium(this.storagePath));
      chromium.once('exit', () => {
        this.#chromium = undefined;
      });
      chromium.listen(undefined, (method, params) => this.#onTarget(chromium, method, params));
      // Each new page is held before its first script until its window has prepared it.
      chromium
        .send('Target.setAutoAttach', {
          autoAttach: true,
          waitForDebuggerOnStart: true,
          flatten: true,
          filter: [{ type: 'page' }],
        })
        .catch(() => {});
    }
    return this.#chromium;
  }

  /** The browser context of a partition in memory. */
  get contextId(): Promise<string | undefined> {
    return (this.#contextId ??=
      this.storagePath !== null
        ? Promise.resolve(undefined)
        : this.chromium.send('Target.createBrowserContext').then((result) => result.browserContextId));
  }

  #onTarget(chromium: Chromium, method: string, { sessionId, targetInfo, targetId }: Params) {
    if (method === 'Target.detachedFromTarget') Session.pages.get(targetId)?.gone();
    if (method !== 'Target.attachedToTarget') return;
    const opener = Session.pages.get(targetInfo.openerId);
    if (opener) opener.opened(sessionId, targetInfo);
    else chromium.emit('page', sessionId, targetInfo);
  }

  headers(details: Params): Promise<Record<string, string | string[]>> {
    const { responseHeaders } = details;
    if (!this.#onHeaders) return Promise.resolve(responseHeaders);
    return new Promise((resolve) =>
      this.#onHeaders!(details as any, (answer) => resolve(answer.responseHeaders ?? responseHeaders)),
    );
  }

  /** Chromium can't ask at the time of the request, so the handlers are asked for each permission before a document loads. */
  async decidePermissions(contents: WebContents, url: string) {
    if (!this.#check && !this.#request) return;
    const browserContextId = await this.contextId;
    const real = contents as unknown as RealWebContents;
    await Promise.all(
      Object.entries(PERMISSIONS).map(async ([permission, name]) => {
        const details = { requestingUrl: url, isMainFrame: true } as any;
        const granted =
          (!this.#check || this.#check(real, permission as any, new URL(url).origin, details)) &&
          (!this.#request ||
            (await new Promise<boolean>((resolve) =>
              this.#request!(real, permission as any, resolve, details),
            )));
        await this.chromium.send('Browser.setPermission', {
          permission: { name },
          setting: granted ? 'granted' : 'denied',
          browserContextId,
        });
      }),
    );
  }
}

export const session = {
  fromPartition: Session.fromPartition,
  get defaultSession() {
    return Session.fromPartition('');
  },
};
