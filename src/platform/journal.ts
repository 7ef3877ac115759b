/**
 * What was written to the small store, once more in the device's database. Browsers put the small store on the disk
 * about once a minute, large records even more rarely: after a flat battery it stands as it did then, and the program
 * takes what is missing from here. The last write of each record stays: no clock tells when the small store was put on
 * the disk, and a phone whose battery was flat may begin in another year. Written without a library, since the first
 * screen waits for it.
 */
const databaseName = 'velunor-journal';
const table = 'writes';
/** Stands in the small store: the time of the last write that it holds. */
const stampKey = 'velunor:journal:v1';
/** A database that never answers must not keep the program from starting; one that was silent before gets less time. */
const [patienceMs, lessPatienceMs] = [6000, 1500];
/** Stands in the small store while the journal was silent at the last start. */
const silentKey = 'velunor:journal:silent';

/** Of no worth after a restart, or made anew from the network. */
const fleeting = /^velunor:(dossie|ndvi|errlog|tool-usage|tool-session):/;
/**
 * Sessions are noted too: the small store alone would sign a user out again after a flat battery in the field, and
 * bring back the one who had signed out before the next took the phone.
 */
const isNoted = (key: string) => !fleeting.test(key) && !key.startsWith('velunor:journal:');

interface Write {
  key: string;
  stamp: number;
  /** Null when the record was removed. */
  text: string | null;
}

let opening: Promise<IDBDatabase | undefined> | undefined;
let opened: IDBDatabase | undefined;

/** Nothing when the device refuses it. */
function openJournal(): Promise<IDBDatabase | undefined> {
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
      if (isOfRoom(request.error)) {
        // The next write asks again.
        forget();
        noteRefused(waiting);
      }
      resolve(undefined);
    };
  }).catch(() => undefined);
  return opening;
}

const isOfRoom = (error: DOMException | null) => error?.name === 'QuotaExceededError';

function forget(): void {
  opening = undefined;
  opened = undefined;
}

type Texts = Map<string, string | null>;

/** Until the journal is open only the last text of each record waits: some databases never answer. */
const waiting: Texts = new Map();

/** Of each record: a text that is refused only after the next one was put doesn't count any more. */
const lastStamps = new Map<string, number>();

/** What a full device refused: the small store has it, but may lose it to a flat battery. */
const refused: Texts = new Map();
let isRefusing = false;
let hearRefusing: ((isRefusing: boolean) => void) | undefined;

/** Tells the listener now and at each change whether the device refuses what is written last. */
export function listenToRefusals(listener: (isRefusing: boolean) => void): void {
  hearRefusing = listener;
  if (isRefusing) listener(true);
}

function noteRefused(texts: Iterable<[key: string, text: string | null]> = []): void {
  for (const [key, text] of texts) refused.set(key, text);
  if (isRefusing === refused.size > 0) return;
  isRefusing = !isRefusing;
  hearRefusing?.(isRefusing);
}

/** Keys written before a slow journal was read: what it holds of them is older. */
let writtenMeanwhile: Set<string> | undefined;

/** Notes a write that the small store has taken; all of one task go to the disk together. */
export function noteWrite(key: string, text: string | null): void {
  if (typeof indexedDB === 'undefined' || !isNoted(key)) return;
  writtenMeanwhile?.add(key);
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
      if (refused.size > 0 && opened) putTexts(opened, new Map(refused));
      else noteRefused();
    };
    transaction.onabort = () => {
      if (isOfRoom(transaction.error)) {
        noteRefused([...texts].filter(([key]) => lastStamps.get(key) === stamp));
      }
    };
    for (const [key, text] of texts) {
      refused.delete(key);
      lastStamps.set(key, stamp);
      transaction.objectStore(table).put({ key, stamp, text } satisfies Write);
    }
    transaction.commit();
  } catch {
    return false;
  }
  writeStamp(stamp);
  return true;
}

const readStamp = () => Number(readNote(stampKey)) || 0;
const writeStamp = (stamp: number) => writeNote(stampKey, String(stamp));

function readNote(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

function writeNote(key: string, text: string | null): boolean {
  try {
    if (text === null) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
    return true;
  } catch {
    // Without a stamp the same writes are taken over once more at the next start.
    return false;
  }
}

/**
 * Brings the small store to where it was when the program ended. Runs before anything reads it. After a flat battery the
 * database itself may need seconds to open. What it holds after that comes in late, as if another window had written it.
 */
export function restoreWrites(): Promise<void> {
  restoring = restoreInTime();
  return restoring;
}

let restoring: Promise<void> | undefined;

/** Whether the small store may still lack what the journal holds: what stands there alone decides about no deletion. */
export const isRestoring = () => writtenMeanwhile !== undefined;

/** For what may begin before the first screen and must not go by an older record. */
export const whenRestored = async () => restoring;

async function restoreInTime(): Promise<void> {
  if (typeof indexedDB === 'undefined') return;
  let isLate = false;
  writtenMeanwhile = new Set();
  const takingOver = takeOverWrites(() => isLate)
    .catch(() => {})
    .finally(() => {
      writtenMeanwhile = undefined;
      writeNote(silentKey, null);
    });
  const timeMs = readNote(silentKey) ? lessPatienceMs : patienceMs;
  const impatience = new Promise<true>((resolve) => setTimeout(resolve, timeMs, true));
  isLate = (await Promise.race([takingOver, impatience])) ?? false;
  if (isLate) writeNote(silentKey, 'yes');
}

async function takeOverWrites(isLate: () => boolean): Promise<void> {
  const known = readStamp();
  const database = await openJournal();
  if (!database) return;
  const missing = (await readWritesSince(database, known)).filter(({ key }) => !writtenMeanwhile?.has(key));
  putBack(missing);
  if (missing.length > 0) writeStamp(Math.max(readStamp(), ...missing.map(({ stamp }) => stamp)));
  if (isLate()) {
    for (const { key, text: newValue } of missing) {
      window.dispatchEvent(new StorageEvent('storage', { key, newValue }));
    }
  }
}

/** What shrinks goes first: on a full device it makes the room that the others need. */
function putBack(missing: Write[]): void {
  const growthOf = ({ key, text }: Write) =>
    (text?.length ?? -key.length) - (localStorage.getItem(key)?.length ?? 0);
  const ordered = missing.map((write) => ({ ...write, growth: growthOf(write) }));
  for (const { key, text } of ordered.sort((a, b) => a.growth - b.growth)) {
    // One record that finds no room doesn't keep the others away.
    if (!writeNote(key, text) && text !== null) writeInPlaceOfAnswers(key, text);
  }
}

/** On a full device what can be asked for again gives way to the user's work, but never in vain. */
export function writeInPlaceOfAnswers(key: string, text: string): boolean {
  if (fleeting.test(key)) return false;
  const all = Array.from({ length: localStorage.length }, (_, index) => localStorage.key(index)!);
  const answers = all
    .filter((other) => fleeting.test(other))
    .map((other) => [other, readNote(other)] as const);
  for (const [other] of answers) writeNote(other, null);
  const isWritten = answers.length > 0 && writeNote(key, text);
  if (!isWritten) for (const [other, answer] of answers) writeNote(other, answer);
  return isWritten;
}

/** Read anew when somebody wrote meanwhile: nothing older may come over it. */
async function readWritesSince(database: IDBDatabase, known: number): Promise<Write[]> {
  for (;;) {
    const before = readStamp();
    const writes = await new Promise<Write[]>((resolve, reject) => {
      const newer = IDBKeyRange.lowerBound(known, true);
      const request = database.transaction(table).objectStore(table).index('stamp').getAll(newer);
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
    if (readStamp() === before) return writes;
  }
}
