import { decodeText } from '@orvelle/utils/helpers/decode-text.ts';
import { isDocumentMediaType, UNKNOWN_MEDIA_TYPE } from './attachment-kinds.ts';
import { type AttachmentRefusal, MAX_DOCUMENT_BYTES, refuse } from './attachment-limits.ts';
import { dataUrlByteSize, fileToDataUrl } from './data-url.ts';

export interface PreparedDocument {
  dataUrl: string;
  mediaType: string;
  name: string;
  byteSize: number;
}

export interface PreparedTextFile {
  content: string;
  name: string;
  /** The size of `content` in UTF-8. */
  byteSize: number;
}

/** `anyType` also accepts files that are no PDF. It is for coding CLIs, which get a file by its path. */
export async function prepareDocument(
  file: File,
  { anyType = false } = {},
): Promise<{ ok: true; document: PreparedDocument } | AttachmentRefusal> {
  const isPdf = isDocumentMediaType(file.type);
  if (!anyType && !isPdf) return refuse('document_type');
  const unreadable = refuse(isPdf ? 'document_read' : 'file_read');
  const tooLarge = refuse(isPdf ? 'document_too_large' : 'file_too_large');
  // An empty file is a download that broke off, and the service would refuse the whole turn because of it.
  if (file.size === 0) return unreadable;
  // Checked before the file is read, since a whole film would use up the page's memory.
  if (file.size > MAX_DOCUMENT_BYTES) return tooLarge;
  const dataUrl = await fileToDataUrl(file).catch(() => null);
  if (dataUrl === null) return unreadable;
  const byteSize = dataUrlByteSize(dataUrl);
  if (byteSize > MAX_DOCUMENT_BYTES) return tooLarge;
  return {
    ok: true,
    document: { dataUrl, mediaType: file.type || UNKNOWN_MEDIA_TYPE, name: file.name, byteSize },
  };
}

/** A text that is too long is refused, not shortened: nobody would know that the answer leaves out a part. */
export async function prepareTextFile(
  file: File,
  maxBytes: number,
): Promise<{ ok: true; file: PreparedTextFile } | AttachmentRefusal> {
  if (file.size > maxBytes) return refuse('text_too_large');
  const content = await file.arrayBuffer().then(
    (bytes) => decodeText(new Uint8Array(bytes)),
    () => null,
  );
  if (content === null) return refuse('file_read');
  // This can be more than the file's size, since UTF-8 writes some characters in more bytes.
  const byteSize = new TextEncoder().encode(content).length;
  return byteSize > maxBytes
    ? refuse('text_too_large')
    : { ok: true, file: { content, name: file.name, byteSize } };
}
