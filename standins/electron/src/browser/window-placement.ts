import type { Rectangle, Size } from 'electron';
import { screen } from '../desktop/screen.ts';
import { isHeadless } from '../run-mode.ts';
import { OFF_SCREEN } from './chromium-flags.ts';
import type { Params } from './devtools-pipe.ts';

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

type BrowserCommand = (method: string, params?: Params) => Promise<any>;

/** A window on a display goes through several shapes on its way to the one it was asked for. */
const SETTLING_MS = 250;

/** Where a window is, how large, and in which state: as the application sees it, and as Chromium is told. */
export class WindowPlacement {
  bounds: Rectangle;
  /** Without maximizing and the like. */
  normalBounds: Rectangle;
  state: WindowState = 'normal';
  isVisible: boolean;

  readonly #command: BrowserCommand;
  readonly #tell: (event: string) => void;
  #windowId?: Promise<number>;
  #settling?: NodeJS.Timeout;
  /** What a window manager may still undo, since it restores a window in its own time. */
  #asked?: Rectangle;

  constructor(command: BrowserCommand, tell: (event: string) => void, bounds: Rectangle, isVisible: boolean) {
    this.#command = command;
    this.#tell = tell;
    this.bounds = bounds;
    this.normalBounds = bounds;
    this.isVisible = isVisible;
    if (isVisible || isHeadless) this.#place(bounds);
    else this.#hide();
  }

  setBounds(bounds: Rectangle) {
    this.#place(bounds);
    this.#update(this.state, bounds);
  }

  setState(state: WindowState) {
    if (state === this.state) return;
    const bounds = this.#areaOf(state);
    if (this.isVisible || isHeadless) this.#bringInto(state);
    this.#update(state, bounds);
  }

  setVisible(isVisible: boolean) {
    if (isVisible === this.isVisible) return;
    this.isVisible = isVisible;
    if (isVisible) this.#bringInto(this.state);
    else this.#hide();
    this.#tell(isVisible ? 'show' : 'hide');
  }

  /** The page has noticed that its window was moved or sized, by a person or by us. */
  onPageSize(size: Size) {
    if (isHeadless) this.#update(this.state, { ...this.bounds, ...size });
    else this.#readWhenSettled();
  }

  #readWhenSettled() {
    clearTimeout(this.#settling);
    this.#settling = setTimeout(() => this.#read().catch(() => {}), SETTLING_MS); // closed meanwhile
  }

  async #read() {
    const answer = await this.#command('Browser.getWindowBounds', { windowId: await this.#id() });
    if (!this.isVisible) return;
    const { left: x, top: y, width, height, windowState } = answer.bounds;
    const bounds = { x, y, width, height };
    const asked = this.#asked;
    this.#asked = undefined;
    if (asked && windowState === 'normal' && !isSame(asked, bounds)) this.#place(asked);
    else this.#update(windowState, bounds);
  }

  #update(state: WindowState, bounds: Rectangle) {
    const before = { state: this.state, ...this.bounds };
    this.state = state;
    this.bounds = bounds;
    if (state === 'normal') this.normalBounds = bounds;
    if (state !== before.state) this.#tell(eventOf(before.state, state));
    if (bounds.x !== before.x || bounds.y !== before.y) this.#tell('move');
    if (bounds.width !== before.width || bounds.height !== before.height) this.#tell('resize');
  }

  #areaOf(state: WindowState): Rectangle {
    const { bounds, workArea } = screen.getDisplayMatching(this.normalBounds);
    if (state === 'maximized') return workArea;
    return state === 'fullscreen' ? bounds : this.normalBounds;
  }

  #bringInto(state: WindowState) {
    this.#setState('normal'); // from no other can a window be moved, or go to the next
    this.#asked = this.normalBounds;
    this.#place(this.normalBounds);
    if (state !== 'normal') this.#setState(state);
  }

  /** Without a window manager nothing can be minimized, and with one nothing can be off the screen: so both. */
  #hide() {
    if (!isHeadless) this.#place({ ...this.normalBounds, x: OFF_SCREEN, y: OFF_SCREEN });
    this.#setState('minimized');
  }

  #setState(windowState: WindowState) {
    this.#set('Browser.setWindowBounds', { bounds: { windowState } });
  }

  #place({ x, y, width, height }: Rectangle) {
    const place = { left: Math.round(x), top: Math.round(y) };
    const size = { width: Math.round(width), height: Math.round(height) };
    if (isHeadless) {
      // Some of its windows have bars, which are not to take from the page.
      this.#set('Browser.setWindowBounds', { bounds: place });
      this.#set('Browser.setContentsSize', size);
    } else {
      this.#set('Browser.setWindowBounds', { bounds: { ...place, ...size } });
    }
  }

  #id(): Promise<number> {
    this.#windowId ??= this.#command('Browser.getWindowForTarget').then(({ windowId }) => windowId);
    return this.#windowId;
  }

  #set(method: string, params: Params) {
    if (!isHeadless) this.#readWhenSettled();
    this.#id()
      .then((windowId) => this.#command(method, { windowId, ...params }))
      .catch(() => {}); // closed meanwhile
  }
}

const isSame = (a: Rectangle, b: Rectangle) =>
  a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;

/** Electron has one event for each change, named after the state that weighs more. */
function eventOf(before: WindowState, after: WindowState): string {
  if (after === 'fullscreen') return 'enter-full-screen';
  if (before === 'fullscreen') return 'leave-full-screen';
  if (after === 'minimized') return 'minimize';
  if (before === 'minimized') return 'restore';
  return after === 'maximized' ? 'maximize' : 'unmaximize';
}
