/** The host's word that the window is out of sight, or back. */
export const OUT_OF_SIGHT = 'standin:out-of-sight';

/** Chromium calls a page visible while it lies off the screen, and whenever a test tool is attached. */
export function followVisibility() {
  const own = Object.getOwnPropertyDescriptor(Document.prototype, 'visibilityState')!.get!;
  let isOutOfSight = false;
  const state = (): DocumentVisibilityState => (isOutOfSight ? 'hidden' : own.call(document));
  Object.defineProperties(document, {
    visibilityState: { get: state, configurable: true },
    hidden: { get: () => state() === 'hidden', configurable: true },
  });
  document.addEventListener(OUT_OF_SIGHT, (event) => {
    const before = state();
    isOutOfSight = (event as CustomEvent<boolean>).detail;
    if (state() !== before) document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  });
}
