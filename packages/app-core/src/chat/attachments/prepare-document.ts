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
  /** Of `content` in UTF-8. */
  byteSize: number;
}

/** `anyType` is for a lane that hands the file over by its path. */
export async function prepareDocument(
  file: File,
  { anyType = false } = {},
): Promise<{ ok: true; document: PreparedDocument } | AttachmentRefusal> {
  const isPdf = isDocumentMediaType(file.type);
  if (!anyType && !isPdf) return refuse('document_type');
  const unreadable = refuse(isPdf ? 'document_read' : 'file_read');
  const tooLarge = refuse(isPdf ? 'document_too_large' : 'file_too_large');
  // A download that broke off: the service would refuse the whole turn.
  if (file.size === 0) return unreadable;
  // Before it is read: a film would exhaust the page.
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

/** Refused, never shortened: the model would answer about a part of the data, with nothing saying so. */
export async function prepareTextFile(
  file: File,
  maxBytes: number,
): Promise<{ ok: true; file: PreparedTextFile } | AttachmentRefusal> {
  if (file.size > maxBytes) return refuse('text_too_large');
  const content = await file.text().catch(() => null);
  if (content === null) return refuse('file_read');
  // Each malformed byte has grown into three.
  const byteSize = new TextEncoder().encode(content).length;
  return byteSize > maxBytes
    ? refuse('text_too_large')
    : { ok: true, file: { content, name: file.name, byteSize } };
}
