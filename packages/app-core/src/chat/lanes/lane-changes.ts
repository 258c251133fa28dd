import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';

/** Nobody sees this delay, and at a hundred tokens a second it halves the work of drawing. */
export const STREAM_THROTTLE_MS = 50;

/** Tells a lane's listeners of its changes: at once, but of more streamed text only every `throttleMs`. */
export function createLaneChanges(throttleMs = STREAM_THROTTLE_MS) {
  const changes = createEmitter();
  let throttle: ReturnType<typeof setTimeout> | undefined;

  function publish() {
    clearTimeout(throttle);
    throttle = undefined;
    changes.publish();
  }

  return {
    subscribe: changes.subscribe,
    tell(isMoreOfAnswer: boolean) {
      if (isMoreOfAnswer) throttle ??= setTimeout(publish, throttleMs);
      else publish();
    },
  };
}
