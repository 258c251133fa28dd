import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';

/** Halves the drawing at a hundred tokens a second, and nobody sees it. */
const STREAM_THROTTLE_MS = 50;

/** How a lane tells of its changes: at once, but of more streamed text only now and then. */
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
