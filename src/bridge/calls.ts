import type { NativeApi } from './native-api.ts';

/** Every call that crosses the bridge, by the channel it travels on. Host and preload compile against this list. */
export interface BridgeCalls {
  'backend:request': NativeApi['backend']['request'];
}

/** Of a thrown error the shell passes on only a text, so refusals travel as data. */
export type Reply<T> = { ok: true; value: T } | { ok: false; error: { name: string; message: string } };

/** The bridge object as the page's world receives it: each call answers a reply instead of rejecting. */
export type Bridged<Api> = {
  [Key in keyof Api]: Api[Key] extends (...args: infer Args) => Promise<infer Value>
    ? (...args: Args) => Promise<Reply<Value>>
    : Api[Key] extends object
      ? Bridged<Api[Key]>
      : Api[Key];
};
