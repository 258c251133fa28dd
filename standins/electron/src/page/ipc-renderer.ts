import { decode, encode } from './wire.ts';

type Listener = (event: { sender: unknown }, ...args: any[]) => void;
type Call = { resolve(value: unknown): void; reject(error: Error): void };

const listeners = new Map<string, Listener[]>();
const calls = new Map<number, Call>();
let lastCall = 0;

/** Sends a text to the host. Only the preload world has a binding for that. */
let post: (text: string) => void;
export function connect(binding: (text: string) => void) {
  post = binding;
}

/** Tells the host what a person or the system did to the window, where the page is the first to notice. */
export const postPageEvent = (name: string, detail?: unknown) => post(encode(['page-event', name, detail]));

export const ipcRenderer = {
  send: (channel: string, ...args: unknown[]) => post(encode(['send', channel, args])),
  invoke: (channel: string, ...args: unknown[]) =>
    new Promise((resolve, reject) => {
      const id = ++lastCall;
      // Comes first, since it throws if an argument can't be cloned.
      post(encode(['invoke', channel, args, id]));
      calls.set(id, { resolve, reject });
    }),

  on(channel: string, listener: Listener) {
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
    return ipcRenderer;
  },
  once(channel: string, listener: Listener) {
    const first: Listener = (...args) => {
      ipcRenderer.off(channel, first);
      listener(...args);
    };
    return ipcRenderer.on(channel, first);
  },
  off(channel: string, listener: Listener) {
    const others = (listeners.get(channel) ?? []).filter((other) => other !== listener);
    listeners.set(channel, others);
    return ipcRenderer;
  },
  addListener: (channel: string, listener: Listener) => ipcRenderer.on(channel, listener),
  removeListener: (channel: string, listener: Listener) => ipcRenderer.off(channel, listener),
  removeAllListeners(channel: string) {
    listeners.delete(channel);
    return ipcRenderer;
  },
};

/** Takes a message from the host: one for the listeners of a channel, or the outcome of an `invoke`. */
export function deliver(text: string, large?: ArrayBuffer) {
  const [kind, target, content] = decode(text, large);
  if (kind === 'send') {
    try {
      for (const listener of listeners.get(target) ?? []) listener({ sender: ipcRenderer }, ...content);
    } catch (error) {
      reportError(error); // as in Electron, the listeners after this one miss the message
    }
    return;
  }
  const call = calls.get(target);
  calls.delete(target);
  if (kind === 'result') call?.resolve(content);
  else call?.reject(new Error(content));
}
