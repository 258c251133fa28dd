import type { Bridged, Reply } from '../../bridge/calls.ts';
import type { NativeApi } from '../../bridge/native-api.ts';

declare global {
  interface Window {
    api: Bridged<NativeApi>;
  }
}

/** The host, with its refusals thrown again as errors that carry their name and message. */
export const nativeApi: NativeApi = {
  platform: window.api.platform,
  backend: {
    request: (init) => unwrap(window.api.backend.request(init)),
  },
};

async function unwrap<T>(answer: Promise<Reply<T>>): Promise<T> {
  const reply = await answer;
  if (reply.ok) return reply.value;
  throw Object.assign(new Error(reply.error.message), { name: reply.error.name });
}
