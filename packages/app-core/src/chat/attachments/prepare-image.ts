import type { ImagePart } from '@orvelle/ai/chat-view-message.ts';
import type { FilePart } from '@orvelle/ai/streamed-message.ts';
import { isAllowedImageType } from './attachment-kinds.ts';
import { type AttachmentRefusal, MAX_IMAGE_BYTES, refuse } from './attachment-limits.ts';
import { dataUrlByteSize, fileToDataUrl } from './data-url.ts';
import { imagePart } from './file-parts.ts';
import { installImageArchive } from './image-archive.ts';
import {
  canOptimizeImages,
  type DecodedImage,
  decodeImage,
  drawScaled,
  encodeCanvas,
  hasTransparency,
  type ImageEncoding,
  loadImage,
} from './image-canvas.ts';
import { rememberImageOriginal } from './image-originals.ts';

const FULL_IMAGE_MAX_EDGE = 1568;
const FULL_IMAGE_QUALITY = 0.85;
const THUMBNAIL_MAX_EDGE = 256;
const THUMBNAIL_QUALITY = 0.7;

export interface PreparedImage {
  /** What goes to the model. */
  dataUrl: string;
  mediaType: string;
  /** Width and height are both 0 where there is no canvas to measure the picture with. */
  width: number;
  height: number;
  byteSize: number;
  thumbnailDataUrl: string;
}

const thumbnailOf = (decoded: DecodedImage, type: ImageEncoding) =>
  encodeCanvas(drawScaled(decoded, THUMBNAIL_MAX_EDGE), type, THUMBNAIL_QUALITY);

async function unchanged(file: File, width: number, height: number) {
  const dataUrl = await fileToDataUrl(file);
  return { dataUrl, mediaType: file.type, width, height, byteSize: dataUrlByteSize(dataUrl) };
}

async function optimized(file: File): Promise<PreparedImage> {
  const decoded = await decodeImage(file);
  try {
    const canvas = drawScaled(decoded, FULL_IMAGE_MAX_EDGE);
    const mediaType = file.type === 'image/png' && hasTransparency(canvas) ? 'image/png' : 'image/jpeg';
    const dataUrl = encodeCanvas(canvas, mediaType, FULL_IMAGE_QUALITY);
    const byteSize = dataUrlByteSize(dataUrl);
    // A small picture that is already well compressed would only lose quality if it were encoded again.
    const keepsFile = Math.max(decoded.width, decoded.height) <= FULL_IMAGE_MAX_EDGE && file.size <= byteSize;
    const image = keepsFile
      ? await unchanged(file, decoded.width, decoded.height)
      : { dataUrl, mediaType, width: canvas.width, height: canvas.height, byteSize };
    return { ...image, thumbnailDataUrl: thumbnailOf(decoded, mediaType) };
  } finally {
    decoded.release?.();
  }
}

async function passedThrough(file: File): Promise<PreparedImage> {
  const image = await unchanged(file, 0, 0);
  return { ...image, thumbnailDataUrl: image.dataUrl };
}

export async function prepareImage(
  file: File,
): Promise<{ ok: true; image: PreparedImage } | AttachmentRefusal> {
  if (!isAllowedImageType(file.type)) return refuse('type');
  const image = await (canOptimizeImages() ? optimized(file) : passedThrough(file)).catch(() => null);
  if (!image) return refuse('decode');
  return image.byteSize > MAX_IMAGE_BYTES ? refuse('too_large') : { ok: true, image };
}

const dataUrlToThumbnail = async (dataUrl: string, mediaType: string) =>
  thumbnailOf(await loadImage(dataUrl), mediaType === 'image/png' ? mediaType : 'image/jpeg');

/** The image as a thumbnail, or as it is if none can be made. */
export const thumbnailPart = async (image: FilePart): Promise<ImagePart> =>
  imagePart({ ...image, url: await dataUrlToThumbnail(image.url, image.mediaType).catch(() => image.url) });

/** The thumbnail that is stored of a sent image. The full size stays in the image archive of this device. */
export async function imageThumbnailPart(image: FilePart): Promise<ImagePart> {
  const thumbnail = await thumbnailPart(image);
  installImageArchive();
  rememberImageOriginal(thumbnail.url, image.url);
  return thumbnail;
}
