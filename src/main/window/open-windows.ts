import { BrowserWindow, session } from 'electron';
import { isHeadless } from '../boot/headless.ts';

/** The windows that hold the interface. The support window has a partition of its own, and no bridge. */
export const mainWindows = () =>
  BrowserWindow.getAllWindows().filter(
    ({ webContents }) => !webContents.isDestroyed() && webContents.session === session.defaultSession,
  );

/** The one way by which a window comes on screen. */
export function revealWindow(
  window: BrowserWindow,
  { focus, headless = isHeadless() }: { focus: boolean; headless?: boolean },
) {
  if (headless || window.isDestroyed()) return;
  if (window.isMinimized()) window.restore();
  if (!focus) return window.showInactive();
  window.show();
  window.focus();
}

/** Brings the main window to the front, or makes one. */
export function focusWindow(createWindow: () => void): BrowserWindow | undefined {
  const [window] = mainWindows();
  if (window) revealWindow(window, { focus: true });
  else createWindow();
  return mainWindows()[0];
}
