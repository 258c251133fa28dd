import { realpathSync, statSync } from 'node:fs';
import { basename, dirname, isAbsolute, join, relative, sep } from 'node:path';
import { errorCode } from './json-file.ts';

/** The folder that the system would enter. Throws for anything that is not an existing folder. */
export function resolveExistingFolder(path: string): string {
  if (!isAbsolute(path)) throw new Error('the path is not absolute');
  // The native call follows a link before it reads a ".." after it.
  const real = realpathSync.native(path);
  if (!statSync(real).isDirectory()) throw new Error('the path is not a folder');
  return real;
}

/** Where a path leads, or would lead once its missing end is made. */
export function realPathOf(path: string): string {
  try {
    return realpathSync.native(path);
  } catch (error) {
    const isOutOfReach = ['ENOENT', 'ENOTDIR', 'EACCES', 'EPERM'].includes(String(errorCode(error)));
    if (!isOutOfReach || dirname(path) === path) throw error;
    return join(realPathOf(dirname(path)), basename(path));
  }
}

/** Whether `path` is `folder` or lies in it. Both are real paths. */
export function isWithin(folder: string, path: string): boolean {
  const way = relative(folder, path);
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}
