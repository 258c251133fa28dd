import { renameSync } from 'node:fs';
import { sleepSync } from './sleep-sync.ts';

const WAIT_MS = 10;

/**
 * Puts a finished draft in a file's place, in one step. Windows refuses that while somebody has the file open,
 * and virus scanners read what is new. So this tries again for half a second.
 */
export function replaceFile(path: string, draft: string, rename = renameSync, triesLeft = 50) {
  try {
    rename(draft, path);
  } catch (error) {
    const { code = '' } = error as NodeJS.ErrnoException;
    if (!['EPERM', 'EACCES', 'EBUSY'].includes(code) || triesLeft === 0) throw error;
    sleepSync(WAIT_MS);
    replaceFile(path, draft, rename, triesLeft - 1);
  }
}
