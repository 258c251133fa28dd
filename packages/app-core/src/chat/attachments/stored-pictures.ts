import type { ChatViewMessage, ChatViewPart } from '@orvelle/ai/chat-view-message.ts';
import { dataUrlByteSize } from './data-url.ts';
import { filePart } from './file-parts.ts';
import { imageThumbnailPart } from './prepare-image.ts';

/** Hardly any thumbnail is larger, and one that is made into a thumbnail again would only lose. */
const SMALL_PICTURE_BYTES = 64 * 1024;

/** A picture keeps its part from one write to the next, so that it is made small once. */
const thumbnails = new WeakMap<ChatViewPart, Promise<ChatViewPart>>();

const isLargePicture = (part: ChatViewPart) =>
  part.kind === 'image' && dataUrlByteSize(part.url) > SMALL_PICTURE_BYTES;

async function thumbnailOf(part: ChatViewPart): Promise<ChatViewPart> {
  if (part.kind !== 'image') return part;
  const thumbnail = await imageThumbnailPart(filePart(part.mediaType, part.url, part.alt));
  if (thumbnail.kind !== 'image') return thumbnail;
  // A vendor that is sent it again refuses a picture of another type than it is told.
  return { ...thumbnail, mediaType: /^data:([^;,]+)/.exec(thumbnail.url)?.[1] ?? part.mediaType };
}

function storedPart(part: ChatViewPart) {
  if (!isLargePicture(part)) return part;
  const thumbnail = thumbnails.get(part) ?? thumbnailOf(part);
  thumbnails.set(part, thumbnail);
  return thumbnail;
}

/** For a copy to be stored: each write sends the whole conversation, and a request has a limit. */
export const withThumbnails = (messages: readonly ChatViewMessage[]): Promise<ChatViewMessage[]> =>
  Promise.all(
    messages.map(async (message) =>
      message.parts.some(isLargePicture)
        ? { ...message, parts: await Promise.all(message.parts.map(storedPart)) }
        : message,
    ),
  );
