import { decode, encode } from './wire.ts';

type Listener = (event: { sender: unknown }, ...args: any[]) => void;
type Call = { resolve(value: unknown): void; reject(error: Error): void };

const listeners = new Map<string, Listener[]>();
const calls = new Map<number, Call>();
let lastCall = 0;

/** The way to the host, which the preload world alone has. */
let post: (text: string) => void;
export function connect(binding: (text: string) => void) {
  post = binding;
}

/** Something that the window's person or the system has done, and the page sees first. */
export const postPageEvent = (name: string, detail?: unknown) => post(encode(['page-event', name, detail]));

export const ipcRenderer = {
  send: (channel: string, ...args: unknown[]) => post(encode(['send', channel, args])),
  invoke: (channel: string, ...args: unknown[]) =>
    new Promise((resolve, reject) => {
      const id = ++lastCall;
      post(encode(['invoke', channel, args, id])); // throws for what can't be cloned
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

/** A message of the host's: one for listeners, or the outcome of a call. */
export function deliver(text: string, large?: ArrayBuffer) {
  const [kind, target, content] = decode(text, large);
  if (kind === 'send') {
    for (const listener of listeners.get(target) ?? []) {
      try {
        listener({ sender: ipcRenderer }, ...content);
      } catch (error) {
        reportError(error); // the other listeners still get it
      }
    }
    return;
  }
  const call = calls.get(target);
  calls.delete(target);
  if (kind === 'result') call?.resolve(content);
  else call?.reject(new Error(content));
}
