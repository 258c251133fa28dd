// The full-size image behind each stored thumbnail. A few are held in memory, and the others in an archive.
import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';
import { lruSet } from '@orvelle/utils/helpers/lru.ts';

const MAX_TRACKED_ORIGINALS = 16;

/** Keeps the URL of each full-size image under the URL of its thumbnail. */
export interface ImageArchive {
  read(key: string): Promise<string | null>;
  write(key: string, value: string): Promise<void>;
  remove(keys: readonly string[]): Promise<void>;
}

const held = new Map<string, string>();
/** The archive was asked about these thumbnails. Without this, each render would ask for a missing image. */
const asked = new Set<string>();
const changes = createEmitter();
let archive: ImageArchive | null = null;

export function setImageArchive(next: ImageArchive | null) {
  archive = next;
}

export const subscribeImageOriginals = changes.subscribe;

/** Looks only in memory, so null does not mean that the archive lacks the image. */
export const imageOriginalUrl = (thumbnailUrl: string) => held.get(thumbnailUrl) ?? null;

function hold(thumbnailUrl: string, originalUrl: string) {
  const [oldest] = held.keys();
  lruSet(held, thumbnailUrl, originalUrl, MAX_TRACKED_ORIGINALS);
  if (oldest !== undefined && !held.has(oldest)) asked.delete(oldest);
  asked.add(thumbnailUrl);
  changes.publish();
}

// Failures of the archive are not reported here or below: the thumbnail then simply stays on screen.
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

/** Deletes the full-size images behind these thumbnails, since the conversation that showed them is gone. */
export function forgetImageOriginals(thumbnailUrls: readonly string[]) {
  for (const url of thumbnailUrls) {
    held.delete(url);
    asked.delete(url);
  }
  changes.publish();
  archive?.remove(thumbnailUrls).catch(() => {});
}
