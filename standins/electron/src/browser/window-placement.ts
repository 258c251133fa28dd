import type { Rectangle, Size } from 'electron';
import { screen } from '../desktop/screen.ts';
import { isHeadless } from '../run-mode.ts';
import { OFF_SCREEN } from './chromium-flags.ts';
import type { Params } from './devtools-pipe.ts';

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

/** What a page sees of its window: with and without the bars that a browser may have added. */
export interface SeenBounds {
  x: number;
  y: number;
  inner: Size;
  outer: Size;
}

type BrowserCommand = (method: string, params?: Params) => Promise<any>;

/** Where a window is, how large, and in which state: as the application sees it, and as Chromium is told. */
export class WindowPlacement {
  bounds: Rectangle;
  /** Without maximizing and the like. */
  normalBounds: Rectangle;
  state: WindowState = 'normal';
  isVisible: boolean;

  readonly #command: BrowserCommand;
  #windowId?: Promise<number>;

  constructor(command: BrowserCommand, bounds: Rectangle, isVisible: boolean) {
    this.#command = command;
    this.bounds = bounds;
    this.normalBounds = bounds;
    this.isVisible = isVisible;
    if (isVisible || isHeadless) this.#place(bounds);
    else this.#hide(bounds);
  }

  /** Each change is answered by the events that it causes. */
  setBounds(bounds: Rectangle): string[] {
    this.#place(bounds);
    return this.#moveTo(bounds);
  }

  setState(state: WindowState): string[] {
    if (state === this.state) return [];
    const previous = this.state;
    this.state = state;
    if (this.isVisible || isHeadless) this.#apply();
    const display = screen.getDisplayMatching(this.normalBounds);
    if (state === 'minimized') return ['minimize'];
    const bounds = { normal: this.normalBounds, maximized: display.workArea, fullscreen: display.bounds }[
      state
    ];
    return [...eventsBetween(previous, state), ...this.#moveTo(bounds)];
  }

  setVisible(isVisible: boolean): string[] {
    if (isVisible === this.isVisible) return [];
    this.isVisible = isVisible;
    if (isVisible) this.#apply();
    else this.#hide(this.normalBounds);
    return [isVisible ? 'show' : 'hide'];
  }

  /** What the page sees of its window, after a person has moved or sized it. */
  async report({ x, y, inner, outer }: SeenBounds): Promise<string[]> {
    if (!this.isVisible) return [];
    let events: string[] = [];
    if (!isHeadless) {
      const { bounds } = await this.#command('Browser.getWindowBounds', { windowId: await this.#id() });
      const previous = this.state;
      this.state = bounds.windowState;
      if (previous !== this.state) events = eventsBetween(previous, this.state);
    }
    return [...events, ...this.#moveTo({ x, y, ...(isHeadless ? inner : outer) })];
  }

  #moveTo(bounds: Rectangle): string[] {
    const { x, y, width, height } = this.bounds;
    this.bounds = bounds;
    if (this.state === 'normal') this.normalBounds = bounds;
    return [
      ...(x === bounds.x && y === bounds.y ? [] : ['move']),
      ...(width === bounds.width && height === bounds.height ? [] : ['resize']),
    ];
  }

  #apply() {
    this.#setState('normal'); // from no other state can a window be moved, or go to the next
    this.#place(this.normalBounds);
    if (this.state !== 'normal') this.#setState(this.state);
  }

  /** Without a window manager nothing can be minimized, and with one nothing can be off the screen: so both. */
  #hide({ width, height }: Rectangle) {
    if (!isHeadless) this.#place({ x: OFF_SCREEN, y: OFF_SCREEN, width, height });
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
    this.#id()
      .then((windowId) => this.#command(method, { windowId, ...params }))
      .catch(() => {}); // closed meanwhile
  }
}

function eventsBetween(previous: WindowState, next: WindowState): string[] {
  const left = {
    normal: [],
    minimized: ['restore'],
    maximized: ['unmaximize'],
    fullscreen: ['leave-full-screen'],
  };
  const entered = {
    normal: [],
    minimized: ['minimize'],
    maximized: ['maximize'],
    fullscreen: ['enter-full-screen'],
  };
  return [...left[previous], ...entered[next]];
}
