import { createHash } from 'node:crypto';
import { rmSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { oneLine } from '@orvelle/runner-protocol/continuation.ts';
import type { LocalChatFile } from '@orvelle/runner-protocol/local-api.ts';
import type { Adapter, InlineFile } from '../clis/adapter.ts';
import { resolveInFolder, textOfFile, writeInFolder } from './folder-files.ts';

const IMAGE_TYPES = ['image/png', 'image/jpeg', 'image/gif', 'image/webp'];

const attachmentsOf = (chat: string) => `attachments/${chat.slice(0, 12)}`;

/**
 * A person's chats share a work folder, but an attached file is only for the chat that it was sent in.
 */
export function isForeignAttachment(folder: string, realPath: string, chat: string) {
  const owner = /^attachments\/[0-9a-f]{12}(?=\/|$)/i.exec(relative(folder, realPath).replaceAll(sep, '/'));
  return owner !== null && owner[0] !== attachmentsOf(chat);
}

export interface RunPlace {
  folder: string;
  chat: string;
}

export interface Attachments {
  inline: InlineFile[];
  /** For the model: what became of each file that is not inline. */
  notes: string[];
  /** For the person: which files the model will not see. */
  notice: string;
}

/** Each file goes inline, goes into the run's folder, or is named as unreadable. */
export function placeAttachments(
  files: LocalChatFile[],
  adapter: Pick<Adapter, 'displayName' | 'readsPdf'>,
  { folder, chat }: RunPlace,
): Attachments {
  const placed: Attachments = { inline: [], notes: [], notice: '' };
  for (const { dataUrl, mediaType, name: givenName = '' } of files) {
    const name = oneLine(givenName) || (mediaType.startsWith('image/') ? 'image' : 'file');
    const head = /^data:[^,]*;base64,/.exec(dataUrl)?.[0];
    const bytes = head === undefined ? undefined : Buffer.from(dataUrl.slice(head.length), 'base64');
    const goesInline =
      IMAGE_TYPES.includes(mediaType) || (mediaType === 'application/pdf' && adapter.readsPdf);

    if (bytes && goesInline) {
      placed.inline.push({ name, mediaType, base64: bytes.toString('base64') });
    } else if (bytes && textOfFile(bytes) !== undefined) {
      const path = `${attachmentsOf(chat)}/${fileName(name, bytes)}`;
      writeInFolder(folder, path, bytes);
      placed.notes.push(
        note('The user attached a file. Read it with read_file at its path.', { name, path }),
      );
    } else {
      placed.notes.push(
        note("The user attached a file that you can't read. They have been told so.", { name }),
      );
      placed.notice += `${adapter.displayName} can't read \`${name.replaceAll('`', "'")}\`, so it was left out.\n\n`;
    }
  }
  return placed;
}

/** A file's name may hold an order to the model, so it stands as JSON after the sentence. */
const note = (sentence: string, file: object) => `[${sentence} ${JSON.stringify(file)}]`;

/** A name that is safe in a path and differs from that of another file with the same name. */
function fileName(name: string, bytes: Buffer) {
  const mark = createHash('sha256').update(bytes).digest('hex').slice(0, 8);
  return `${mark}-${name.replace(/[^\w.-]+/g, '_').slice(-80)}`;
}

/** Removes the copies of a chat's files when the chat is deleted. */
export function removeAttachments(folder: string, chat: string) {
  try {
    const own = join(folder, attachmentsOf(chat));
    if (resolveInFolder(folder, own) === own) rmSync(own, { recursive: true, force: true });
  } catch {
    // A folder that has moved, or leads elsewhere now, is left alone.
  }
}
