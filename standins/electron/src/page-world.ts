// Runs in the page's own world before any of its scripts: waits for the preload world's greeting, then takes what that exposes.
import { link } from './link.ts';

const freeze = (v: any): any => {
  if (Array.isArray(v) || Object.prototype.toString.call(v) === '[object Object]')
    Object.values(v).forEach(freeze);
  return typeof v === 'function' || (typeof v === 'object' && v && !ArrayBuffer.isView(v))
    ? Object.freeze(v)
    : v;
};

document.addEventListener(
  'standin:hello',
  (event) => {
    link((event as MouseEvent).relatedTarget!, 'page', 'preload', (key: string, api: unknown) => {
      if (key in window)
        throw new Error('Cannot bind an API on top of an existing property on the window object');
      Object.defineProperty(window, key, { value: freeze(api), enumerable: true });
    });
  },
  { once: true },
);
