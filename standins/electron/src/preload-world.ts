// Runs in the isolated world, before the preload script, which gets `preloadRequire` as its require.
import { link } from './link.ts';
import { decode, encode } from './wire.ts';

type Listener = (event: { sender: unknown }, ...args: any[]) => void;
const scope = globalThis as any;
const post: (text: string) => void = scope.standinPost; // this world's binding; the page's world has none
delete scope.standinPost;

const port = document.createElement('i'); // never part of the document, so the page can't find it
document.dispatchEvent(new MouseEvent('standin:hello', { relatedTarget: port }));
const expose = link(port, 'preload', 'page');

const listeners = new Map<string, Listener[]>();
const calls = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
let lastCall = 0;

const ipcRenderer = {
  send: (channel: string, ...args: unknown[]) => post(encode(['send', channel, args])),
  invoke: (channel: string, ...args: unknown[]) =>
    new Promise((resolve, reject) => {
      post(encode(['invoke', channel, args, ++lastCall]));
      calls.set(lastCall, { resolve, reject });
    }),
  on(channel: string, listener: Listener) {
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
    return ipcRenderer;
  },
  once(channel: string, listener: Listener) {
    const first: Listener = (...args) => (ipcRenderer.off(channel, first), listener(...args));
    return ipcRenderer.on(channel, first);
  },
  off(channel: string, listener: Listener) {
    listeners.set(
      channel,
      (listeners.get(channel) ?? []).filter((other) => other !== listener),
    );
    return ipcRenderer;
  },
  removeListener: (channel: string, listener: Listener) => ipcRenderer.off(channel, listener),
  removeAllListeners: (channel: string) => (listeners.delete(channel), ipcRenderer),
};

const deliver = ([kind, target, content]: [string, any, any]) => {
  if (kind === 'send') {
    for (const listener of listeners.get(target) ?? []) {
      try {
        listener({ sender: ipcRenderer }, ...content);
      } catch (error) {
        reportError(error);
      }
    }
    return;
  }
  const call = calls.get(target);
  calls.delete(target);
  if (kind === 'result') call?.resolve(content);
  else call?.reject(new Error(content));
};

// The host lays many bytes in a file and gives that to this input, which is ten times as fast as a text over the
// pipe and asks no leave of the page's Content-Security-Policy. Messages keep their order while one is being read.
const input = (scope.standinInput = Object.assign(document.createElement('input'), { type: 'file' }));
let line = Promise.resolve();
let waiting = 0;
scope.standinReceive = (text: string, withFile: boolean) => {
  const bytes = withFile ? input.files![0]!.arrayBuffer() : undefined;
  if (!bytes && !waiting) return deliver(decode(text));
  waiting++;
  line = line
    .then(async () => deliver(decode(text, await bytes)))
    .catch(reportError)
    .finally(() => {
      waiting--;
    });
  return line;
};

// What the window's user does shows in the page first. A close is held back until the host has been asked:
// beforeunload also comes with a navigation, but then 'navigate' comes before it.
let leaving = false;
for (const type of ['focus', 'blur', 'resize']) {
  window.addEventListener(type, (event) => {
    if (event.target === window)
      post(encode(['window', type, { x: screenX, y: screenY, width: outerWidth, height: outerHeight }]));
  });
}
(scope.navigation as EventTarget).addEventListener('navigate', () => {
  leaving = true;
  setTimeout(() => {
    leaving = false;
  });
});
window.addEventListener('beforeunload', (event) => {
  if (!leaving) event.preventDefault();
});

scope.preloadRequire = (name: string) => {
  if (name !== 'electron') throw new Error(`module not found: ${name}`); // bundle it into the preload script
  return {
    ipcRenderer,
    contextBridge: { exposeInMainWorld: (key: string, api: unknown) => void expose(key, api) },
  };
};
