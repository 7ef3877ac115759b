import { readText, removeKey } from '../../../platform/keyValueStore';
import { writeMark } from '../../../platform/largeMarks';
import { readLargeList, readLargeRecord, writeLargeRecord } from '../../../platform/largeRecords';
import type { TemporalSurvey } from '../record/surveyModel';
import { storeKey } from './smallSurveys';
import { readStoredSurvey, type StoredSurvey } from './storedSurvey';

/**
 * A large survey is a record of its own. Under the same key a note among the small records tells that there is one: so
 * all other surveys open without waiting for the large store, and other windows hear of a change.
 */

const largeKey = (name: string) => `${storeKey}:${name}`;

/** The notes that this window has read or written. If the stored one differs, another window has changed the survey. */
const knownNotes = new Map<string, string | null>();

/** Null when there is none, or when the device doesn't hand it over. */
export async function loadLargeSurvey(name: string): Promise<TemporalSurvey | null> {
  const key = largeKey(name);
  const note = readText(key);
  if (note === null) return null;
  const stored = await readLargeRecord(key);
  if (stored !== undefined) knownNotes.set(key, note);
  // The device couldn't read the record: it must be read again before anything replaces it.
  else knownNotes.delete(key);
  const large = readStoredSurvey(stored);
  if (stored !== undefined && !large) await writeLargeRecord(`${key}:unread`, stored);
  return large?.survey ?? null;
}

/** What was read wasn't taken over: it must be read again before anything replaces it. */
export const forgetLargeSurvey = (name: string) => knownNotes.delete(largeKey(name));

/** Whether another window has changed the large survey since this one read or wrote it. */
export function isChangedElsewhere(name: string): boolean {
  const note = readText(largeKey(name));
  return note !== null && knownNotes.get(largeKey(name)) !== note;
}

interface ReadSurvey {
  /** The device doesn't hand the record over. */
  isRefused: boolean;
  /** Undefined as well for a record that is missing or damaged. */
  survey?: TemporalSurvey;
}

/** The survey as it is stored now. Unlike `loadLargeSurvey` it takes nothing over: the next save must ask again. */
export async function readLargeSurvey(name: string): Promise<ReadSurvey> {
  // Read as a list, which tells a record that is missing from one that the device couldn't read.
  const answer = await readLargeList(largeKey(name));
  return answer ? { isRefused: false, survey: readStoredSurvey(answer.head)?.survey } : { isRefused: true };
}

/** False when the device has no room for it. */
export async function saveLargeSurvey(name: string, entry: StoredSurvey): Promise<boolean> {
  const key = largeKey(name);
  // The note is written first, since the page may be closed before the record is complete.
  if (readText(key) === null && !writeMark(key, '')) return false;
  if (!(await writeLargeRecord(key, entry))) return false;
  writeMark(key, entry.savedAt);
  knownNotes.set(key, entry.savedAt);
  return true;
}

/** Deletes the large survey, if there is one: a smaller one has taken its place. */
export function dropLargeSurvey(name: string): void {
  const key = largeKey(name);
  if (readText(key) !== null && removeKey(key)) void writeLargeRecord(key, undefined);
}
