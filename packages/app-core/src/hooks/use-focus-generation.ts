import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';
import { useSyncExternalStore } from 'react';

const bumps = createEmitter();
let generation = 0;
let isListening = false;

function bump() {
  generation += 1;
  bumps.publish();
}

/**
 * Calls the listener whenever the window gets the focus or comes into view. It takes both events: a window
 * that was behind another one stays visible all the time, and one that comes into view may not get the focus.
 */
export function onWindowReturn(listener: () => void) {
  // These listeners are never removed: a return to the window counts also while nobody reads the number.
  if (!isListening) {
    isListening = true;
    window.addEventListener('focus', bump);
    document.addEventListener('visibilitychange', () => {
      if (document.visibilityState === 'visible') bump();
    });
  }
  return bumps.subscribe(listener);
}

const current = () => generation;

/**
 * Counts how often the window has come back into view. A read that has it among its `args` is made again at
 * each return, for what may have been changed elsewhere.
 */
export const useFocusGeneration = () => useSyncExternalStore(onWindowReturn, current, current);
