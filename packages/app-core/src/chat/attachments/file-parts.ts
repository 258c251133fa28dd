// An attachment as it goes out with a turn, and as the transcript keeps it.
import type { ChatViewPart, ImagePart } from '@orvelle/ai/chat-view-message.ts';
import type { FilePart } from '@orvelle/ai/streamed-message.ts';
import { dataUrlByteSize } from './data-url.ts';

interface Prepared {
  dataUrl: string;
  mediaType: string;
}

export const filePart = (mediaType: string, url: string, filename?: string): FilePart => ({
  type: 'file',
  mediaType,
  url,
  ...(filename && { filename }),
});

export const toImageFilePart = ({ mediaType, dataUrl }: Prepared, filename?: string) =>
  filePart(mediaType, dataUrl, filename);

/** A document always has a name, even an empty one: a CLI's prompt and the transcript's chip need it. */
export const toDocumentFilePart = ({ mediaType, dataUrl, name }: Prepared & { name: string }): FilePart => ({
  ...filePart(mediaType, dataUrl),
  filename: name,
});

export const imagePart = ({ url, mediaType, filename }: FilePart): ImagePart => ({
  kind: 'image',
  url,
  mediaType,
  ...(filename && { alt: filename }),
});

/** The transcript keeps a document's name and size, but not its content. */
export const documentChipPart = ({ url, mediaType, filename = '' }: FilePart): ChatViewPart => ({
  kind: 'pdf',
  name: filename,
  byteSize: dataUrlByteSize(url),
  mediaType,
});
