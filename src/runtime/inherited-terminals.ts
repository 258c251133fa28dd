import { closeSync, globSync, readlinkSync } from 'node:fs';
import { basename } from 'node:path';

/**
 * On Linux the terminal library leaves the host's end of each terminal open in all later children. While one of
 * them holds it, a terminal whose host has died is never hung up, and its CLI runs on unseen.
 */
export function closeInheritedTerminals() {
  if (process.platform !== 'linux') return;
  for (const entry of globSync('/proc/self/fd/*')) {
    try {
      if (/^\/dev\/(pts\/)?ptmx$/.test(readlinkSync(entry))) closeSync(Number(basename(entry)));
    } catch {
      // The listing's own descriptor, which is closed by now.
    }
  }
}
