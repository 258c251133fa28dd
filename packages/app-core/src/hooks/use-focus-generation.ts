import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';
import { useSyncExternalStore } from 'react';
import { browserWindowFocus } from '../lib/browser-window-focus.ts';

const bumps = createEmitter();
let generation = 0;
let isListening = false;

function bump() {
  generation += 1;
  bumps.publish();
}

function subscribe(listener: () => void) {
  // This is never ended: a return to the window counts also while nobody reads the number.
  if (!isListening) {
    isListening = true;
    browserWindowFocus().subscribe(bump);
  }
  return bumps.subscribe(listener);
}

const current = () => generation;

/**
 * Counts how often the person has come back to the window. A read that has it among its `args` is made again at
 * each return, for what may have been changed elsewhere.
 */
export const useFocusGeneration = () => useSyncExternalStore(subscribe, current, current);
