/**
 * What was written to the small store, once more in the device's database. Browsers put the small store on the disk
 * about once a minute, large records even more rarely: after a flat battery it stands as it did then, and the program
 * takes what is missing from here. Written without a library, since the first screen waits for it.
 */
const databaseName = 'velunor-journal';
const table = 'writes';
/** Stands in the small store: the time of the last write that it holds. */
const stampKey = 'velunor:journal:v1';
/** A database that never answers must not keep the program from starting. */
const patienceMs = 1500;
const keptMs = 24 * 60 * 60 * 1000;

/** Of no worth after a restart, or made anew from the network. Sessions stay in one place. */
const fleeting = /^(sb-|velunor:(dossie|ndvi|errlog|tool-usage|tool-session|journal):)/;

interface Write {
  key: string;
  stamp: number;
  /** Null when the record was removed. */
  text: string | null;
}

let opening: Promise<IDBDatabase | undefined> | undefined;
let opened: IDBDatabase | undefined;

function openJournal(): Promise<IDBDatabase | undefined> {
  opening ??= new Promise((resolve) => {
    const request = indexedDB.open(databaseName, 1);
    request.onupgradeneeded = () => {
      request.result.createObjectStore(table, { keyPath: 'key' }).createIndex('stamp', 'stamp');
    };
    request.onsuccess = () => {
      opened = request.result;
      opened.onclose = forget;
      opened.onversionchange = () => {
        opened?.close();
        forget();
      };
      resolve(opened);
    };
    request.onerror = () => resolve(undefined);
  });
  return opening;
}

function forget(): void {
  opening = undefined;
  opened = undefined;
}

const waiting = new Map<string, string | null>();

/** Notes a write that the small store has taken; all of one task go to the disk together. */
export function noteWrite(key: string, text: string | null): void {
  if (typeof indexedDB === 'undefined' || fleeting.test(key)) return;
  if (waiting.size === 0) queueMicrotask(writeDown);
  waiting.set(key, text);
}

function writeDown(): void {
  const writes = [...waiting];
  waiting.clear();
  const stamp = Math.max(readStamp() + 1, Date.now());
  writeStamp(stamp);
  // The page may be gone before a promise is kept, so an open database is written to at once.
  if (opened) putWrites(opened, writes, stamp);
  else void openJournal().then((database) => database && putWrites(database, writes, stamp));
}

function putWrites(database: IDBDatabase, writes: [key: string, text: string | null][], stamp: number): void {
  try {
    const transaction = database.transaction(table, 'readwrite', { durability: 'strict' });
    for (const [key, text] of writes) {
      transaction.objectStore(table).put({ key, stamp, text } satisfies Write);
    }
    transaction.commit();
  } catch {
    // The system closed it: the small store alone has this write, and the next one opens the journal again.
    forget();
  }
}

function readStamp(): number {
  try {
    return Number(localStorage.getItem(stampKey)) || 0;
  } catch {
    return 0;
  }
}

function writeStamp(stamp: number): void {
  try {
    localStorage.setItem(stampKey, String(stamp));
  } catch {
    // The same writes are then taken over once more at the next start.
  }
}

/** Brings the small store to where it was when the program ended. Runs before anything reads it. */
export function restoreWrites(): Promise<void> {
  if (typeof indexedDB === 'undefined') return Promise.resolve();
  const impatience = new Promise<void>((resolve) => setTimeout(resolve, patienceMs));
  return Promise.race([takeOverWrites().catch(() => {}), impatience]);
}

async function takeOverWrites(): Promise<void> {
  const database = await openJournal();
  if (!database) return;
  const known = readStamp();
  const missing = await new Promise<Write[]>((resolve, reject) => {
    const newer = IDBKeyRange.lowerBound(known, true);
    const request = database.transaction(table).objectStore(table).index('stamp').getAll(newer);
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
  // Whoever gave up waiting has written since: nothing older may come over it.
  if (readStamp() !== known) return;
  // Removals first: they make the room that the others need.
  missing.sort((a, b) => Number(a.text !== null) - Number(b.text !== null) || a.stamp - b.stamp);
  for (const { key, text } of missing) {
    if (text === null) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
  }
  if (missing.length > 0) writeStamp(Math.max(...missing.map(({ stamp }) => stamp)));
  dropOldWrites(database, Math.min(known, Date.now() - keptMs));
}

/** By then the small store has long been on the disk. */
function dropOldWrites(database: IDBDatabase, before: number): void {
  const store = database.transaction(table, 'readwrite').objectStore(table);
  const request = store.index('stamp').getAllKeys(IDBKeyRange.upperBound(before, true));
  request.onsuccess = () => {
    for (const key of request.result) store.delete(key);
  };
}
