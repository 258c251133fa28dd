import { installImageArchive } from '@orvelle/app-core/chat/attachments/image-archive.ts';
import {
  imageOriginalUrl,
  subscribeImageOriginals,
  warmImageOriginal,
} from '@orvelle/app-core/chat/attachments/image-originals.ts';
import { useEffect, useSyncExternalStore } from 'react';

/** The full-size picture behind a thumbnail, once this device has found it. */
export function useImageOriginal(thumbnailUrl: string | null): string | null {
  useEffect(() => {
    if (thumbnailUrl === null) return;
    installImageArchive();
    warmImageOriginal(thumbnailUrl);
  }, [thumbnailUrl]);
  return useSyncExternalStore(subscribeImageOriginals, () =>
    thumbnailUrl === null ? null : imageOriginalUrl(thumbnailUrl),
  );
}
