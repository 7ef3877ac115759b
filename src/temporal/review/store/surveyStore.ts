import { readText, removeKey } from '../../../platform/store/keyValueStore';
import { writeMark } from '../../../platform/store/largeMarks';
import { readLargeList, readLargeRecord, writeLargeRecord } from '../../../platform/store/largeRecords';
import { isEmptyTemporalSurvey } from '../record/emptySurvey';
import { chooseLaterSurvey, laterFirst } from '../record/joinSurveys';
import type { TemporalSurvey } from '../record/surveyModel';
import {
  dropEmptySurvey,
  failure,
  isOverLimit,
  loadSmallSurvey,
  readTemporalSurveyStore,
  removeUnchanged,
  type SurveyEntries,
  saveSmallSurvey,
  storeKey,
  success,
  type TemporalStoreResult,
  temporalStoreEntryKey,
} from './smallSurveys';
import { isLargeSurvey, isValidTemporalSurvey, readStoredSurvey, type StoredSurvey } from './storedSurvey';

/** Keeps the reviews on the device, the large ones apart, and joins what several windows change. */

/** The surveys as this window last took them over or wrote them, from which its next changes go on. */
const lastSeen = new Map<string, TemporalSurvey | undefined>();

export async function loadTemporalSurvey(
  surveyKey: string,
  legacyKey?: string,
): Promise<TemporalSurvey | null> {
  const survey = await readSurvey(surveyKey, legacyKey);
  lastSeen.set(temporalStoreEntryKey(surveyKey), survey ?? undefined);
  return survey;
}

async function readSurvey(surveyKey: string, legacyKey?: string): Promise<TemporalSurvey | null> {
  const small = loadSmallSurvey(surveyKey, legacyKey);
  const large = await loadLargeSurvey(temporalStoreEntryKey(surveyKey));
  return small && large ? laterFirst(small, large)[0] : (small ?? large);
}

/**
 * The open survey, joined with what another window has stored. Undefined if the open one was changed meanwhile: then
 * saving it joins them.
 */
export async function takeStoredChanges(
  surveyKey: string,
  latest: () => TemporalSurvey,
): Promise<TemporalSurvey | undefined> {
  const name = temporalStoreEntryKey(surveyKey);
  const own = latest();
  const stored = await readSurvey(surveyKey);
  if (latest() !== own) {
    forgetLargeSurvey(name);
    return undefined;
  }
  const common = lastSeen.get(name);
  lastSeen.set(name, stored ?? undefined);
  return chooseLaterSurvey(own, stored, common);
}

/** The survey was changed while `given` was being saved: its next changes go on from there, not from what was stored. */
export function goOnFrom(surveyKey: string, given: TemporalSurvey): void {
  const name = temporalStoreEntryKey(surveyKey);
  lastSeen.set(name, given);
  forgetLargeSurvey(name);
}

/**
 * Saves a survey, joined with what another window has changed meanwhile: the result's `survey` is what was stored. An
 * empty survey never replaces one with content.
 */
export async function saveTemporalSurvey(
  surveyKey: string,
  own: TemporalSurvey,
): Promise<TemporalStoreResult & { survey?: TemporalSurvey }> {
  if (!surveyKey || !isValidTemporalSurvey(own)) return failure('invalid-data');
  const name = temporalStoreEntryKey(surveyKey);
  // The large record is only read when another window has changed it, since a page being closed has no time to wait.
  const large = isChangedElsewhere(name) ? await readLargeSurvey(name) : undefined;
  const { store, error } = readTemporalSurveyStore();
  if (error) return failure(error);
  if (isEmptyTemporalSurvey(own)) return dropEmptySurvey(store, name, surveyKey);
  if (large?.isRefused) return failure('storage-unavailable');

  const stored = large?.survey ?? readStoredSurvey(store[name])?.survey;
  const survey = stored?.changes ? chooseLaterSurvey(own, stored, lastSeen.get(name)) : own;
  const result = await writeSurvey(store, name, { survey, savedAt: new Date().toISOString() });
  if (!result.ok) return result;
  lastSeen.set(name, survey);
  return { ...result, survey };
}

/** Stores a survey among the small ones or, if there is no room, as a record of its own. */
async function writeSurvey(
  store: SurveyEntries,
  name: string,
  entry: StoredSurvey,
): Promise<TemporalStoreResult> {
  const small = isLargeSurvey(entry.survey) ? failure('quota-exceeded') : saveSmallSurvey(store, name, entry);
  if (small.reason !== 'quota-exceeded') {
    if (small.ok) dropLargeSurvey(name);
    return small;
  }
  if (!(await saveLargeSurvey(name, entry))) return small;
  const overSoftLimit = isOverLimit(readTemporalSurveyStore().store);
  removeUnchanged(store, name);
  return success('saved', overSoftLimit);
}

/** Calls back when another window has stored a survey, or may have done so while this one was hidden. */
export function followStoredSurveys(onChange: () => void): () => void {
  const follow = ({ key }: StorageEvent) => key?.startsWith(storeKey) && onChange();
  const followReturn = () => document.visibilityState === 'visible' && onChange();
  window.addEventListener('storage', follow);
  document.addEventListener('visibilitychange', followReturn);
  return () => {
    window.removeEventListener('storage', follow);
    document.removeEventListener('visibilitychange', followReturn);
  };
}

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
