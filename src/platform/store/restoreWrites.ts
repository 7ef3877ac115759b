import {
  isWrittenHere,
  type JournalWrite,
  openJournal,
  readStamp,
  readWritesSince,
  writeStamp,
} from './journal';
import { readNote, writeInPlaceOfAnswers, writeNote } from './smallStore';

/** A database that never answers must not keep the program from starting; one that was silent before gets less time. */
const [patienceMs, lessPatienceMs] = [6000, 1500];
/** Stands in the small store while the journal was silent at the last start. */
const silentKey = 'velunor:journal:silent';

let restoring: Promise<void> | undefined;
let isJournalUnread = false;

/**
 * Brings the small store to where it was when the program ended. Runs before anything reads it. After a flat battery the
 * database itself may need seconds to open. What it holds after that comes in late, as if another window had written it.
 */
export function restoreWrites(): Promise<void> {
  restoring = restoreInTime();
  return restoring;
}

/** For what may begin before the first screen and must not go by an older record. */
export const whenRestored = async () => restoring;

/**
 * Whether the small store may still lack what the journal holds, which can be so after `whenRestored`: what stands there
 * alone decides about no deletion.
 */
export const isRestoring = () => isJournalUnread;

async function restoreInTime(): Promise<void> {
  if (typeof indexedDB === 'undefined') return;
  let isLate = false;
  isJournalUnread = true;
  const takingOver = takeOverWrites(() => isLate)
    .catch(() => {})
    .finally(() => {
      isJournalUnread = false;
      writeNote(silentKey, null);
    });
  const timeMs = readNote(silentKey) ? lessPatienceMs : patienceMs;
  const impatience = new Promise<true>((resolve) => setTimeout(resolve, timeMs, true));
  isLate = (await Promise.race([takingOver, impatience])) ?? false;
  if (isLate) writeNote(silentKey, 'yes');
}

async function takeOverWrites(isLate: () => boolean): Promise<void> {
  const storedUntil = readStamp();
  const database = await openJournal();
  if (!database) return;
  const writes = await readWritesSince(database, storedUntil);
  const missing = writes.filter(({ key }) => !isWrittenHere(key));
  putBack(missing);
  if (missing.length > 0) writeStamp(Math.max(readStamp(), ...missing.map(({ stamp }) => stamp)));
  if (isLate()) {
    for (const { key, text: newValue } of missing) {
      window.dispatchEvent(new StorageEvent('storage', { key, newValue }));
    }
  }
}

/** What shrinks goes first: on a full device it makes the room that the others need. */
function putBack(missing: readonly JournalWrite[]): void {
  const ordered = missing
    .map((write) => ({ ...write, addedLength: computeAddedLength(write) }))
    .sort((a, b) => a.addedLength - b.addedLength);
  for (const { key, text } of ordered) {
    // One record that finds no room doesn't keep the others away.
    if (!writeNote(key, text) && text !== null) writeInPlaceOfAnswers(key, text);
  }
}

/** How many characters more the small store holds after this write; less than none when the record shrinks. */
function computeAddedLength({ key, text }: JournalWrite): number {
  const storedLength = localStorage.getItem(key)?.length ?? 0;
  // A removed record gives back the room of its key, too.
  return text === null ? -key.length - storedLength : text.length - storedLength;
}
