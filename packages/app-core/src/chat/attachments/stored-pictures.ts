import type { ChatViewMessage, ChatViewPart } from '@orvelle/ai/chat-view-message.ts';
import { dataUrlByteSize } from './data-url.ts';
import { filePart } from './file-parts.ts';
import { installImageArchive } from './image-archive.ts';
import { forgetImageOriginals } from './image-originals.ts';
import { imageThumbnailPart, thumbnailPart } from './prepare-image.ts';

type Messages = readonly ChatViewMessage[];

/**
 * Pictures up to this size are stored as they are. Most of them are thumbnails, which would only lose quality
 * if they were made small again.
 */
const SMALL_PICTURE_BYTES = 64 * 1024;

const isLargePicture = (part: ChatViewPart) =>
  part.kind === 'image' && dataUrlByteSize(part.url) > SMALL_PICTURE_BYTES;

/**
 * Puts thumbnails in place of large pictures, since each write sends the whole conversation, and the size of a
 * request is limited.
 */
function replacesLargePictures(makeThumbnail: typeof thumbnailPart) {
  /**
   * The thumbnails that were made so far. A picture's part stays the same object from one write to the next,
   * so each picture is made small only once.
   */
  const thumbnails = new WeakMap<ChatViewPart, Promise<ChatViewPart>>();

  async function thumbnailOf(part: ChatViewPart): Promise<ChatViewPart> {
    if (part.kind !== 'image') return part;
    const thumbnail = await makeThumbnail(filePart(part.mediaType, part.url, part.alt));
    // The thumbnail of a WebP picture is a JPEG. If it is sent again, a vendor refuses it under the wrong type.
    return { ...thumbnail, mediaType: /^data:([^;,]+)/.exec(thumbnail.url)?.[1] ?? part.mediaType };
  }

  function storedPart(part: ChatViewPart) {
    if (!isLargePicture(part)) return part;
    const thumbnail = thumbnails.get(part) ?? thumbnailOf(part);
    thumbnails.set(part, thumbnail);
    return thumbnail;
  }

  return (messages: Messages): Promise<ChatViewMessage[]> =>
    Promise.all(
      messages.map(async (message) =>
        message.parts.some(isLargePicture)
          ? { ...message, parts: await Promise.all(message.parts.map(storedPart)) }
          : message,
      ),
    );
}

let archiving = replacesLargePictures(imageThumbnailPart);

/** For a conversation of this device, which keeps the full-size pictures behind the thumbnails. */
export const withThumbnails = (messages: Messages) => archiving(messages);

/** For a conversation of the service, which has its pictures in full size already. */
export const withThumbnailsAlone = replacesLargePictures(thumbnailPart);

/** Deletes the full-size pictures behind the thumbnails of a conversation that is stored no more. */
export function forgetPictures(messages: Messages) {
  // Since the start of the page, no picture may have been opened yet.
  installImageArchive();
  const parts = messages.flatMap((message) => message.parts);
  forgetImageOriginals(parts.flatMap((part) => (part.kind === 'image' ? part.url : [])));
  // A picture may still be on screen in full size. If it is stored again, the archive needs it again.
  archiving = replacesLargePictures(imageThumbnailPart);
}
