import { dataUrlByteSize } from './data-url.ts';
import { type ImageArchive, setImageArchive } from './image-originals.ts';

const DB_NAME = 'kstru-chat-image-originals';
const DB_VERSION = 1;
const STORE = 'originals';
const USED_AT_INDEX = 'usedAt';
const MAX_ARCHIVE_BYTES = 64 * 1024 * 1024;

interface ArchivedImage {
  /** The digest of the thumbnail's URL, or in an older archive that URL itself. */
  key: string;
  original: string;
  bytes: number;
  usedAt: number;
}

/**
 * A thumbnail still shows what a payslip says, and the browser's files hold a key for long after it was
 * deleted. So a picture lies under a digest of its thumbnail.
 */
async function digestOf(thumbnailUrl: string) {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(thumbnailUrl));
  return btoa(String.fromCharCode(...new Uint8Array(digest)));
}

const answerOf = <Result>(request: IDBRequest<Result>) =>
  new Promise<Result>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

const openDatabase = () =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(DB_NAME, DB_VERSION);
    request.onblocked = reject;
    request.onupgradeneeded = () => {
      if (request.result.objectStoreNames.contains(STORE)) return;
      request.result.createObjectStore(STORE, { keyPath: 'key' }).createIndex(USED_AT_INDEX, 'usedAt');
    };
    answerOf(request).then(resolve, reject);
  });

/** Deletes the images that were used longest ago, until the others fit into `MAX_ARCHIVE_BYTES`. */
function evict(store: IDBObjectStore) {
  const request = store.index(USED_AT_INDEX).openCursor(null, 'prev');
  let total = 0;
  request.onsuccess = () => {
    const cursor = request.result;
    if (!cursor) return;
    const image: ArchivedImage = cursor.value;
    total += image.bytes;
    if (total > MAX_ARCHIVE_BYTES) cursor.delete();
    cursor.continue();
  };
}

/** A database that fails counts as an empty archive. One that did not open is not tried again. */
function createIndexedDbImageArchive(): ImageArchive {
  let opening: Promise<IDBDatabase> | undefined;

  function openStore() {
    opening ??= openDatabase();
    return opening.then((database) => database.transaction(STORE, 'readwrite').objectStore(STORE));
  }

  async function read(thumbnailUrl: string) {
    const digest = await digestOf(thumbnailUrl);
    const store = await openStore();
    const find = (key: string) => answerOf<ArchivedImage | undefined>(store.get(key));
    const image = (await find(digest)) ?? (await find(thumbnailUrl));
    if (image) store.put({ ...image, usedAt: Date.now() });
    return image?.original ?? null;
  }

  async function write(thumbnailUrl: string, original: string) {
    const key = await digestOf(thumbnailUrl);
    const store = await openStore();
    store.put({
      key,
      original,
      bytes: dataUrlByteSize(original),
      usedAt: Date.now(),
    } satisfies ArchivedImage);
    evict(store);
  }

  async function remove(thumbnailUrls: readonly string[]) {
    const digests = await Promise.all(thumbnailUrls.map(digestOf));
    const store = await openStore();
    for (const key of [...digests, ...thumbnailUrls]) store.delete(key);
  }

  return {
    read: (thumbnailUrl) => read(thumbnailUrl).catch(() => null),
    write: (thumbnailUrl, original) => write(thumbnailUrl, original).catch(() => {}),
    remove: (thumbnailUrls) => remove(thumbnailUrls).catch(() => {}),
  };
}

let isInstalled = false;

/** Installs the archive once, however often this is called. */
export function installImageArchive() {
  if (isInstalled) return;
  isInstalled = true;
  if (typeof indexedDB !== 'undefined') setImageArchive(createIndexedDbImageArchive());
}
