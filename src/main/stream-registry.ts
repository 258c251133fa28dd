import { messageOf } from '@orvelle/agent-core/message-of.ts';
import type { StreamFrame } from '../bridge/payloads/backend.ts';

export type SendFrame = (frame: StreamFrame) => void;

export interface StreamRegistryDeps<Prepared> {
  /** Checks the page's request, or throws to refuse it. */
  prepare(request: unknown): Prepared;
  /** Sends the stream's frames, its last one included, and settles when it has ended. */
  run(prepared: Prepared, sendFrame: SendFrame, signal: AbortSignal): Promise<void>;
  /** Called when a stream starts. The function that it may return is called when the stream has ended. */
  onStart?(): (() => void) | null;
}

export interface StreamRegistry {
  start(key: string, request: unknown, sendFrame: SendFrame): void;
  cancel(key: string): void;
  cancelAll(keyPrefix: string): void;
  readonly size: number;
}

export function createStreamRegistry<Prepared>({
  prepare,
  run,
  onStart,
}: StreamRegistryDeps<Prepared>): StreamRegistry {
  const running = new Map<string, AbortController>();

  return {
    start(key, request, sendFrame) {
      let prepared: Prepared;
      try {
        if (running.has(key)) throw new Error('a stream is already running for this request id');
        prepared = prepare(request);
      } catch (refusal) {
        return sendFrame({
          kind: 'error',
          message: messageOf(refusal),
        });
      }
      const controller = new AbortController();
      running.set(key, controller);
      const release = onStart?.();
      // Only the run frees its key, so a late cancel can't free one that a new stream has claimed.
      const settle = () => {
        running.delete(key);
        release?.();
      };
      run(prepared, sendFrame, controller.signal).then(settle, settle);
    },
    cancel: (key) => running.get(key)?.abort(),
    cancelAll(keyPrefix) {
      for (const [key, controller] of running) if (key.startsWith(keyPrefix)) controller.abort();
    },
    get size() {
      return running.size;
    },
  };
}
