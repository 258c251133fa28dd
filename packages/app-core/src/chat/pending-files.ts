// Files that were dropped on the window wait here for a composer.
import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';

const pending: File[] = [];
const stagings = createEmitter();

export const subscribePendingFiles = stagings.subscribe;

export function stagePendingFiles(files: readonly File[]) {
  if (files.length === 0) return;
  pending.push(...files);
  stagings.publish();
}

/** Empties the list, so that each file is attached once. */
export const takePendingFiles = (): File[] => pending.splice(0);
