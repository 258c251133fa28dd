import type { BridgePushes } from '../../bridge/calls.ts';
import { push } from '../broadcast.ts';
import { mainWindows } from '../window/open-windows.ts';
import { onPageGone } from './streams.ts';

/** The window in which a local agent's held change is shown: the one in front, else the first. */
export function approvalWindow() {
  const windows = mainWindows();
  const page = (windows.find((window) => window.isFocused()) ?? windows[0])?.webContents;
  if (!page) return null;
  return {
    id: page.id,
    send: <Push extends keyof BridgePushes>(channel: Push, payload: BridgePushes[Push]) =>
      push(page, channel, payload),
    onGone: (callback: () => void) => onPageGone(page, callback),
  };
}
