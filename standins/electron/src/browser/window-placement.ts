import type { Rectangle, Size } from 'electron';
import { screen } from '../desktop/screen.ts';
import { isHeadless } from '../run-mode.ts';
import { OFF_SCREEN } from './chromium-flags.ts';
import type { Params } from './devtools-pipe.ts';

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

type BrowserCommand = (method: string, params?: Params) => Promise<any>;

/** A window on a display goes through several shapes on its way to the one it was asked for. */
const SETTLING_MS = 250;
/** How long a busy window manager may take to bring a window back. */
const PATIENCE_MS = 60_000;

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
  /** A window manager may still undo the place, since it restores a window in its own time. */
  #isJustAsked = false;
  /** Asked for and not yet seen. Until Chromium has seen it too, it drops the request to restore the window. */
  #isMinimizing = false;
  #patientUntil = 0;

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
    const wasMinimizing = this.#isMinimizing;
    const { state, bounds } = await this.#look();
    if (!this.isVisible) return;
    const wasJustAsked = this.#isJustAsked;
    this.#isJustAsked = false;
    const isMisplaced = wasJustAsked && state === 'normal' && !isSame(this.normalBounds, bounds);
    if (Date.now() < this.#patientUntil) {
      const isLate = state === 'minimized' && this.state !== 'minimized' && (wasJustAsked || wasMinimizing);
      if (isLate || (isMisplaced && !isInSight(bounds))) return this.#ask(this.state);
      if (this.#isMinimizing) this.#readWhenSettled(); // the page hears nothing of it
    }
    // Once only: a window manager may have its own idea of a place in sight.
    if (isMisplaced) this.#place(this.normalBounds);
    else this.#update(state, bounds);
    if (wasJustAsked) this.#tell('-arrived');
  }

  async #look(): Promise<{ state: WindowState; bounds: Rectangle }> {
    const answer = await this.#command('Browser.getWindowBounds', { windowId: await this.#id() });
    const { left: x, top: y, width, height, windowState: state } = answer.bounds;
    if (state === 'minimized') this.#isMinimizing = false;
    return { state, bounds: { x, y, width, height } };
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
    this.#patientUntil = Date.now() + PATIENCE_MS;
    if (this.#isMinimizing && !isHeadless) this.#look().catch(() => {}); // the last moment to see it minimized
    this.#ask(state);
  }

  #ask(state: WindowState) {
    this.#setState('normal'); // from no other can a window be moved, or go to the next
    this.#isJustAsked = true;
    this.#place(this.normalBounds);
    if (state !== 'normal') this.#setState(state);
  }

  /** Without a window manager nothing can be minimized, and with one nothing can be off the screen: so both. */
  #hide() {
    if (!isHeadless) this.#place({ ...this.normalBounds, x: OFF_SCREEN, y: OFF_SCREEN });
    this.#setState('minimized');
  }

  #setState(windowState: WindowState) {
    if (windowState === 'minimized') this.#isMinimizing = true;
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

/** A window manager leaves a corner of a hidden window on the screen, so the middle decides. */
function isInSight(bounds: Rectangle): boolean {
  const area = screen.getDisplayMatching(bounds).bounds;
  const x = bounds.x + bounds.width / 2 - area.x;
  const y = bounds.y + bounds.height / 2 - area.y;
  return x >= 0 && x <= area.width && y >= 0 && y <= area.height;
}

/** Electron has one event for each change, named after the state that weighs more. */
function eventOf(before: WindowState, after: WindowState): string {
  if (after === 'fullscreen') return 'enter-full-screen';
  if (before === 'fullscreen') return 'leave-full-screen';
  if (after === 'minimized') return 'minimize';
  if (before === 'minimized') return 'restore';
  return after === 'maximized' ? 'maximize' : 'unmaximize';
}
