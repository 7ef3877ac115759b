import { dropRefused, listRefused, noteRefused, type Texts, tellOfRefusals } from './journalRefusals';
import { isFleeting, isFullStore, readNote, writeNote } from './smallStore';

/**
 * What was written to the small store, once more in the device's database. Browsers put the small store on the disk
 * about once a minute, large records even more rarely: after a flat battery it stands as it did then, and
 * `restoreWrites` takes what is missing from here. The last write of each record stays: no clock tells when the small
 * store was put on the disk, and a phone whose battery was flat may begin in another year. Written without a library,
 * since the first screen waits for it.
 */
const databaseName = 'velunor-journal';
const table = 'writes';
/** Stands in the small store: the time of the last write that it holds. */
const stampKey = 'velunor:journal:v1';

/**
 * Sessions are noted too: the small store alone would sign a user out again after a flat battery in the field, and
 * bring back the one who had signed out before the next took the phone.
 */
const isNoted = (key: string) => !isFleeting(key) && !key.startsWith('velunor:journal:');

export interface JournalWrite {
  key: string;
  stamp: number;
  /** Null when the record was removed. */
  text: string | null;
}

let opening: Promise<IDBDatabase | undefined> | undefined;
let opened: IDBDatabase | undefined;

/** Nothing when the device refuses it. */
export function openJournal(): Promise<IDBDatabase | undefined> {
  opening ??= new Promise<IDBDatabase | undefined>((resolve) => {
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
    request.onerror = () => {
      if (isFullStore(request.error)) {
        // The next write asks again.
        forget();
        noteRefused(waiting);
      }
      resolve(undefined);
    };
  }).catch(() => undefined);
  return opening;
}

function forget(): void {
  opening = undefined;
  opened = undefined;
}

/**
 * What goes into the journal once it is open. Some databases never answer, so only the last text of each record waits.
 * Where the journal can't be opened, it is dropped: the small store has it.
 */
const waiting: Texts = new Map();

/** When each record was last put into the journal: a refusal of an earlier text of it doesn't matter any more. */
const lastStamps = new Map<string, number>();

const writtenKeys = new Set<string>();

/** Whether this page wrote the record: what the journal held of it before is older. */
export const isWrittenHere = (key: string) => writtenKeys.has(key);

/** Notes a write that the small store has taken; all of one task go to the disk together. */
export function noteWrite(key: string, text: string | null): void {
  if (typeof indexedDB === 'undefined' || !isNoted(key)) return;
  writtenKeys.add(key);
  if (waiting.size === 0) queueMicrotask(writeDown);
  waiting.set(key, text);
}

function writeDown(): void {
  // The page may be gone before a promise is kept, so an open database is written to at once.
  if (opened && putWaiting(opened)) return;
  // A phone closes the database of a program that it puts aside.
  if (opened) forget();
  void openJournal().then((database) => {
    if (database) putWaiting(database);
    waiting.clear();
  });
}

function putWaiting(database: IDBDatabase): boolean {
  if (!putTexts(database, new Map(waiting))) return false;
  waiting.clear();
  return true;
}

function putTexts(database: IDBDatabase, texts: Texts): boolean {
  const stamp = Math.max(readStamp() + 1, Date.now());
  try {
    const transaction = database.transaction(table, 'readwrite', { durability: 'strict' });
    transaction.oncomplete = () => {
      // There is room again, perhaps for the others as well.
      const refused = listRefused();
      if (refused.size > 0 && opened) putTexts(opened, refused);
      else tellOfRefusals();
    };
    transaction.onabort = () => {
      if (isFullStore(transaction.error)) {
        noteRefused([...texts].filter(([key]) => lastStamps.get(key) === stamp));
      }
    };
    for (const [key, text] of texts) {
      dropRefused(key);
      lastStamps.set(key, stamp);
      transaction.objectStore(table).put({ key, stamp, text } satisfies JournalWrite);
    }
    transaction.commit();
  } catch {
    return false;
  }
  writeStamp(stamp);
  return true;
}

export const readStamp = () => Number(readNote(stampKey)) || 0;
export const writeStamp = (stamp: number) => writeNote(stampKey, String(stamp));

/** What was noted after that stamp. Read anew when somebody wrote meanwhile: nothing older may come over it. */
export async function readWritesSince(database: IDBDatabase, stamp: number): Promise<JournalWrite[]> {
  for (;;) {
    const before = readStamp();
    const writes = await new Promise<JournalWrite[]>((resolve, reject) => {
      const newer = IDBKeyRange.lowerBound(stamp, true);
      const request = database.transaction(table).objectStore(table).index('stamp').getAll(newer);
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
    if (readStamp() === before) return writes;
  }
}
