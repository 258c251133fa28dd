import { renameSync } from 'node:fs';

const WAIT_MS = 10;

/**
 * Puts a finished draft in a file's place, in one step. Windows refuses that while somebody has the file open,
 * and virus scanners read what is new. So this tries again for half a second.
 */
export function replaceFile(path: string, draft: string, triesLeft = 50) {
  try {
    renameSync(draft, path);
  } catch (error) {
    const isHeldOpen = ['EPERM', 'EACCES', 'EBUSY'].includes(String((error as NodeJS.ErrnoException).code));
    if (!isHeldOpen || triesLeft === 0) throw error;
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, WAIT_MS);
    replaceFile(path, draft, triesLeft - 1);
  }
}
