/** What quitting needs to know of a window. */
export interface OpenWindow {
  /** Asks the application, which may refuse. */
  mayClose(): boolean;
  destroy(): void;
}

const windows = new Set<OpenWindow>();
let whenNoneIsLeft = () => {};

/** Stands below both the application and its windows, since each needs the other. */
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
