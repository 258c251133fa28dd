import { dataUrlByteSize } from './data-url.ts';
import { type ImageArchive, setImageArchive } from './image-originals.ts';

const DB_NAME = 'kstru-chat-image-originals';
const DB_VERSION = 1;
const STORE = 'originals';
const USED_AT_INDEX = 'usedAt';
const MAX_ARCHIVE_BYTES = 64 * 1024 * 1024;

interface ArchivedImage {
  /** The thumbnail's URL. */
  key: string;
  original: string;
  bytes: number;
  usedAt: number;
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

  async function read(key: string) {
    const store = await openStore();
    const image = await answerOf<ArchivedImage | undefined>(store.get(key));
    if (image) store.put({ ...image, usedAt: Date.now() });
    return image?.original ?? null;
  }

  async function write(key: string, original: string) {
    const store = await openStore();
    store.put({
      key,
      original,
      bytes: dataUrlByteSize(original),
      usedAt: Date.now(),
    } satisfies ArchivedImage);
    evict(store);
  }

  async function remove(keys: readonly string[]) {
    const store = await openStore();
    for (const key of keys) store.delete(key);
  }

  return {
    read: (key) => read(key).catch(() => null),
    write: (key, original) => write(key, original).catch(() => {}),
    remove: (keys) => remove(keys).catch(() => {}),
  };
}

let isInstalled = false;

/** Installs the archive once, however often this is called. */
export function installImageArchive() {
  if (isInstalled) return;
  isInstalled = true;
  if (typeof indexedDB !== 'undefined') setImageArchive(createIndexedDbImageArchive());
}
