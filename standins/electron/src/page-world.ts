// Runs in the page's own world before any of its scripts. It waits for the greeting of the preload world, and
// then puts on `window` what the preload script exposes.
import { followClock } from './page/clock.ts';
import { isPlain, link } from './page/link.ts';
import { followVisibility } from './page/visibility.ts';

function freeze(value: unknown): unknown {
  if (isPlain(value)) for (const member of Object.values(value)) freeze(member);
  return isPlain(value) || typeof value === 'function' ? Object.freeze(value) : value;
}

function expose(key: string, api: unknown) {
  if (key in window)
    throw new Error('Cannot bind an API on top of an existing property on the window object');
  Object.defineProperty(window, key, { value: freeze(api), enumerable: true });
}

document.addEventListener(
  'standin:hello',
  (event) => link((event as MouseEvent).relatedTarget!, 'page', 'preload', expose),
  { once: true },
);

followClock();
followVisibility();
