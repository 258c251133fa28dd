// The full-size image behind each stored thumbnail: a few in memory, which answers at once, the rest in an archive.
import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';
import { lruSet } from '@orvelle/utils/helpers/lru.ts';

const MAX_TRACKED_ORIGINALS = 16;

/** Full-size URLs by their thumbnail's. */
export interface ImageArchive {
  read(key: string): Promise<string | null>;
  write(key: string, value: string): Promise<void>;
}

const held = new Map<string, string>();
/** Keeps a miss from being asked again with every render. */
const asked = new Set<string>();
const changes = createEmitter();
let archive: ImageArchive | null = null;

export function setImageArchive(next: ImageArchive | null) {
  archive = next;
}

export const subscribeImageOriginals = changes.subscribe;

/** From memory alone: null does not mean that the archive lacks it. */
export const imageOriginalUrl = (thumbnailUrl: string) => held.get(thumbnailUrl) ?? null;

function hold(thumbnailUrl: string, originalUrl: string) {
  const [oldest] = held.keys();
  lruSet(held, thumbnailUrl, originalUrl, MAX_TRACKED_ORIGINALS);
  if (oldest !== undefined && !held.has(oldest)) asked.delete(oldest);
  asked.add(thumbnailUrl);
  changes.publish();
}

// Without the archive the thumbnail stays on screen, so none of its failures is told.
export function rememberImageOriginal(thumbnailUrl: string, originalUrl: string) {
  if (thumbnailUrl === originalUrl) return;
  hold(thumbnailUrl, originalUrl);
  archive?.write(thumbnailUrl, originalUrl).catch(() => {});
}

export function warmImageOriginal(thumbnailUrl: string) {
  if (asked.has(thumbnailUrl)) return;
  asked.add(thumbnailUrl);
  archive?.read(thumbnailUrl).then(
    (originalUrl) => {
      if (originalUrl && originalUrl !== thumbnailUrl) hold(thumbnailUrl, originalUrl);
    },
    () => {},
  );
}
