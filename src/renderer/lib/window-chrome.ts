import { nativeApi } from './native-api.ts';
import { isMacOs } from './platform.ts';

const MAC_TITLE_BAR_CLASS = 'mac-titlebar';

export const applyWindowChromeClass = (root: HTMLElement): boolean =>
  root.classList.toggle(MAC_TITLE_BAR_CLASS, isMacOs());

/** In full screen there are no window buttons to make room for. */
export function bindWindowChromeToFullScreen(root: HTMLElement): () => void {
  if (!isMacOs() || !nativeApi.windowChrome) return () => {};
  return nativeApi.windowChrome.onFullScreenChange((isFullScreen) => {
    root.classList.toggle(MAC_TITLE_BAR_CLASS, !isFullScreen);
  });
}
