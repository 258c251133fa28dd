// Files in a run's folder, which is given by its real path. Each path
// in it is judged by where it really leads.
import { randomUUID } from 'node:crypto';
import { mkdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { isWithin, realPathOf } from '@orvelle/agent-core/real-paths.ts';
import { replaceFile } from '@orvelle/agent-core/replace-file.ts';
import { decodeText } from '@orvelle/utils/helpers/decode-text.ts';

export function resolveInFolder(folder: string, path: string): string {
  const real = realPathOf(resolve(folder, path));
  if (!isWithin(folder, real)) throw new Error('That path is outside the work folder.');
  return real;
}

/**
 * Writes a draft and renames it to the target. If a link to a missing file lies there, the rename replaces
 * the link, where a plain write would follow it.
 */
export function writeInFolder(folder: string, path: string, content: string | Buffer) {
  const target = resolveInFolder(folder, path);
  const existing = statSync(target, { throwIfNoEntry: false });
  if (existing && !existing.isFile()) throw new Error('That path is not a file.');
  mkdirSync(dirname(target), { recursive: true });
  const draft = `${target}.${randomUUID().slice(0, 8)}.tmp`;
  try {
    writeFileSync(draft, content, { flag: 'wx', mode: existing?.mode ?? 0o600 });
    replaceFile(target, draft);
  } finally {
    rmSync(draft, { force: true });
  }
}

/** The text of a file, or undefined for one that holds no text. */
export function textOfFile(bytes: Buffer): string | undefined {
  const text = decodeText(bytes);
  return text.includes('\0') || text.startsWith('%PDF-') ? undefined : text;
}
