import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';

/** Lets callers wait, for a bounded time, until something holds. */
export function createReadySignal() {
  const { subscribe, publish } = createEmitter();

  function wait(isReady: () => boolean, timeoutMs: number) {
    return new Promise<boolean>((resolve) => {
      if (isReady()) return resolve(true);
      const timer = setTimeout(settle, timeoutMs);
      const unsubscribe = subscribe(() => isReady() && settle());
      function settle() {
        clearTimeout(timer);
        unsubscribe();
        resolve(isReady());
      }
    });
  }

  return { wait, notify: publish };
}
