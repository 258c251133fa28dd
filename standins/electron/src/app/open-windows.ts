/** What quitting needs to know of a window. */
export interface OpenWindow {
  /** Asks the application whether the window may close. */
  mayClose(): boolean;
  close(): void;
  destroy(): void;
}

const windows = new Set<OpenWindow>();
let whenNoneIsLeft = () => {};

/**
 * `app` and the windows both need this list. It is a module of its own, so that they need
 * not import each other.
 */
export const openWindows = {
  all: () => [...windows],
  add: (window: OpenWindow) => void windows.add(window),
  remove(window: OpenWindow) {
    if (windows.delete(window) && windows.size === 0) whenNoneIsLeft();
  },
  onNoneLeft(listener: () => void) {
    whenNoneIsLeft = listener;
  },
};
