import { existsSync } from 'node:fs';
import { basename, join, parse } from 'node:path';
import { app, type DownloadItem, type Session, type WebContents } from 'electron';
import { push } from '../broadcast.ts';

export function uniqueDownloadPath(dir: string, filename: string, exists: (path: string) => boolean): string {
  const { name, ext, base } = parse(basename(filename));
  let path = join(dir, base);
  for (let counter = 1; exists(path); counter++) path = join(dir, `${name} (${counter})${ext}`);
  return path;
}

/** Paths of downloads under way, which may not be on disk yet. */
const promised = new Set<string>();

function saveExport(_event: unknown, item: DownloadItem, page: WebContents) {
  if (!/^(blob|data):/.test(item.getURL())) return;
  const isTaken = (path: string) => promised.has(path) || existsSync(path);
  const path = uniqueDownloadPath(app.getPath('downloads'), item.getFilename(), isTaken);
  promised.add(path);
  item.once('done', (_, state) => {
    promised.delete(path);
    push(page, 'events:file-download', { path, isSaved: state === 'completed' });
  });
  item.setSavePath(path);
}

/** What the page has made itself is saved without a question, so the page says where. For any other download Electron asks. */
export function installDownloadHandler(ses: Session) {
  ses.off('will-download', saveExport); // the session outlives its windows
  ses.on('will-download', saveExport);
}
