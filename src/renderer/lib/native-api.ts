import { isRecord } from '@orvelle/utils/helpers/records.ts';
import type { Bridged, Reply } from '../../bridge/calls.ts';
import type { NativeApi } from '../../bridge/native-api.ts';
import { lazyForward } from './lazy-forward.ts';

declare global {
  interface Window {
    api: Bridged<NativeApi>;
  }
}

const restored = new WeakMap<Bridged<NativeApi>, NativeApi>();

/** The host, with its refusals thrown again as errors that carry their name and message. */
export const nativeApi = lazyForward((): NativeApi => {
  const api = restored.get(window.api) ?? (withErrors(window.api) as NativeApi);
  restored.set(window.api, api);
  return api;
});

function withErrors(member: unknown): unknown {
  if (isRecord(member)) {
    return Object.fromEntries(Object.entries(member).map(([name, inner]) => [name, withErrors(inner)]));
  }
  if (typeof member !== 'function') return member;
  return (...args: unknown[]) => {
    const result = member(...args);
    return result instanceof Promise ? result.then(unwrap) : result;
  };
}

function unwrap<T>(reply: Reply<T>): T {
  if (reply.ok) return reply.value;
  throw Object.assign(new Error(reply.error.message), { name: reply.error.name });
}
