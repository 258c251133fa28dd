import { postPageEvent } from './ipc-renderer.ts';

const MOVE_CHECK_MS = 300;

/** Chromium would follow a link into a browser's window by itself. Electron asks the host, as for `window.open`. */
function askForWindow(event: MouseEvent) {
  const link = event.target instanceof Element && event.target.closest('a');
  const { type, button, ctrlKey, metaKey, shiftKey, defaultPrevented } = event;
  const isPlain = type === 'click' && !(ctrlKey || metaKey || shiftKey);
  if (!link || isPlain || defaultPrevented) return;
  event.preventDefault();
  if (type !== 'contextmenu' && button !== 2) window.open(link.href);
}

/** Tells the host what its window's person does, since the page sees it first. */
export function watchWindow() {
  const isOurs = (event: Event) => event.target === window;
  window.addEventListener('focus', (event) => isOurs(event) && postPageEvent('focus'));
  window.addEventListener('blur', (event) => isOurs(event) && postPageEvent('blur'));

  const report = () => postPageEvent('bounds', { width: innerWidth, height: innerHeight });
  window.addEventListener('resize', report);
  // Of a move there is no event.
  let place = [screenX, screenY].join();
  setInterval(() => {
    const now = [screenX, screenY].join();
    if (now !== place) report();
    place = now;
  }, MOVE_CHECK_MS);

  const darkness = matchMedia('(prefers-color-scheme: dark)');
  darkness.addEventListener('change', () => postPageEvent('theme', darkness.matches));

  // These would open a browser's window, which Electron doesn't have.
  window.addEventListener('keydown', (event) => {
    const opensOne = event.ctrlKey || event.metaKey ? /^[hjnotu]$/i.test(event.key) : event.key === 'F1';
    if (opensOne) event.preventDefault();
  });
  for (const press of ['click', 'auxclick', 'contextmenu'] as const)
    window.addEventListener(press, askForWindow);

  // Held back until the host has been asked whether this window may close.
  window.addEventListener('beforeunload', (event) => event.preventDefault());
}
