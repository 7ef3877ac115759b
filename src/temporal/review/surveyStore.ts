import { isRecord } from '../../core/isRecord';
import { isStoreReadable, readText, removeKey, tryWriteText } from '../../platform/keyValueStore';
import { writeMark } from '../../platform/largeMarks';
import { readLargeList, readLargeRecord, writeLargeRecord } from '../../platform/largeRecords';
import { getUserScope } from '../../platform/userScope';
import { compareTexts } from '../compareTexts';
import { chooseLaterSurvey, laterFirst } from './joinSurveys';
import { isValidTemporalSurvey, readTemporalSurvey } from './storedSurvey';
import { legacyKeyOf } from './surveyKey';
import { isEmptyTemporalSurvey, normalizeTemporalSurvey, type TemporalSurvey } from './surveyModel';
import { isLargeSurvey } from './surveySize';

/** The surveys of all perimeters are one record of the device's small-record store. */
const storeKey = 'velunor:temporal-survey:v1';
/** When there are more surveys than this, empty ones are deleted. */
const temporalStoreSoftLimit = 24;

const messages = {
  'invalid-data': 'O levantamento contém dados inválidos e não foi salvo.',
  'storage-unavailable': 'O armazenamento deste aparelho não está disponível.',
  'store-corrupt': 'Os levantamentos salvos neste aparelho estão corrompidos; nada foi sobrescrito.',
  'quota-exceeded': 'O armazenamento deste aparelho está cheio. Exporte uma cópia antes de liberar espaço.',
  'write-failed': 'Não foi possível salvar o levantamento neste aparelho.',
} as const;

type FailureReason = keyof typeof messages;

export interface TemporalStoreResult {
  ok: boolean;
  /** The store was written. */
  persisted: boolean;
  reason: 'saved' | 'empty-not-saved' | FailureReason;
  prunedEmpty: number;
  overSoftLimit: boolean;
  /** For the user, when it failed. */
  message?: string;
  survey?: TemporalSurvey;
}

/** The stored entries by name. Each should be a `StoredSurvey`, but is checked when it is read. */
type Store = Record<string, unknown>;
type StoreError = 'storage-unavailable' | 'store-corrupt' | null;

interface StoredSurvey {
  survey: TemporalSurvey;
  savedAt: string;
}

export const temporalStoreEntryKey = (surveyKey: string) => `user:${getUserScope() ?? 'local'}:${surveyKey}`;

const failure = (reason: FailureReason, overSoftLimit = false): TemporalStoreResult => ({
  ok: false,
  persisted: false,
  reason,
  prunedEmpty: 0,
  overSoftLimit,
  message: messages[reason],
});

export function readTemporalSurveyStore(): { store: Store; error: StoreError } {
  if (!isStoreReadable()) return { store: {}, error: 'storage-unavailable' };
  const text = readText(storeKey);
  if (text === null) return { store: {}, error: null };
  try {
    const store: unknown = JSON.parse(text);
    if (isRecord(store)) return { store, error: null };
  } catch {
    // Told below.
  }
  return { store: {}, error: 'store-corrupt' };
}

function readEntry(entry: unknown): StoredSurvey | null {
  if (!isRecord(entry) || typeof entry.savedAt !== 'string' || !entry.savedAt) return null;
  const survey = readTemporalSurvey(entry.survey);
  return survey && { survey, savedAt: entry.savedAt };
}

function writeStore(store: Store): FailureReason | null {
  const written = tryWriteText(storeKey, JSON.stringify(store));
  return written === 'written' ? null : written === 'full' ? 'quota-exceeded' : 'write-failed';
}

/**
 * A large survey is a record of its own. Under the same key a note among the small records tells that there is one: so
 * all other surveys open without waiting for the large store, and other windows hear of a change.
 */
const largeKey = (name: string) => `${storeKey}:${name}`;
/** The notes that this window has read or written. If the stored one differs, another window has changed the survey. */
const knownNotes = new Map<string, string | null>();

/** The surveys as this window last read or wrote them, from which its next changes go on. */
const lastSeen = new Map<string, TemporalSurvey | undefined>();

export async function loadTemporalSurvey(
  surveyKey: string,
  legacyKey?: string,
): Promise<TemporalSurvey | null> {
  const survey = await readStoredSurvey(surveyKey, legacyKey);
  lastSeen.set(temporalStoreEntryKey(surveyKey), survey ?? undefined);
  return survey;
}

async function readStoredSurvey(surveyKey: string, legacyKey?: string): Promise<TemporalSurvey | null> {
  const small = loadSmallSurvey(surveyKey, legacyKey);
  const key = largeKey(temporalStoreEntryKey(surveyKey));
  const note = readText(key);
  if (note === null) return small;
  const stored = await readLargeRecord(key);
  if (stored !== undefined) knownNotes.set(key, note);
  // The device couldn't read the record: it must be read again before anything replaces it.
  else knownNotes.delete(key);
  const large = readEntry(stored);
  if (stored !== undefined && !large) await writeLargeRecord(`${key}:unread`, stored);
  return small && large ? laterFirst(small, large.survey)[0] : (small ?? large?.survey ?? null);
}

/** Also finds surveys of older versions, which were stored without a user or under the perimeter's older key. */
function loadSmallSurvey(surveyKey: string, legacyKey = legacyKeyOf(surveyKey)): TemporalSurvey | null {
  const { store, error } = readTemporalSurveyStore();
  if (error) return null;
  const name = temporalStoreEntryKey(surveyKey);
  const names = [name, surveyKey, ...(legacyKey ? [temporalStoreEntryKey(legacyKey), legacyKey] : [])];
  for (const known of names) {
    const found = readEntry(store[known]);
    if (!found) continue;
    if (known !== name) writeStore(putEntry(store, name, found));
    return found.survey;
  }
  return null;
}

/**
 * Replaces an entry. If the former one can't be read it is kept under another name: a later version may understand it.
 */
function putEntry(store: Store, name: string, entry: StoredSurvey): Store {
  const former = store[name];
  const aside =
    former === undefined || readEntry(former)
      ? {}
      : { [`${name}:unread:${Date.now().toString(36)}`]: former };
  return { ...store, ...aside, [name]: entry };
}

/**
 * Saves a survey, joined with what another window has changed meanwhile: the result's `survey` is what was stored. An
 * empty survey never replaces one with content.
 */
export async function saveTemporalSurvey(
  surveyKey: string,
  given: TemporalSurvey,
): Promise<TemporalStoreResult> {
  const own = normalizeTemporalSurvey(given);
  if (!surveyKey || !isValidTemporalSurvey(own)) return failure('invalid-data');
  const name = temporalStoreEntryKey(surveyKey);
  const key = largeKey(name);
  const note = readText(key);
  const isNoted = note !== null;
  // The large record is only read when another window has changed it, since a page being closed has no time to wait.
  const isUnread = isNoted && knownNotes.get(key) !== note;
  // Read as a list, which tells a record that is missing from one that the device couldn't read.
  const answer = isUnread ? await readLargeList(key) : undefined;
  const { store, error } = readTemporalSurveyStore();
  if (error) return failure(error);
  if (isEmptyTemporalSurvey(own)) return dropEmptyEntry(store, name, surveyKey);
  if (isUnread && !answer) return failure('storage-unavailable');

  const stored = readEntry(answer?.head)?.survey ?? readEntry(store[name])?.survey;
  const survey = stored?.changes ? chooseLaterSurvey(own, stored, lastSeen.get(name)) : own;
  const entry = { survey, savedAt: new Date().toISOString() };
  const result = await writeSurvey(store, name, entry, isNoted);
  if (!result.ok) return result;
  lastSeen.set(name, survey);
  return { ...result, survey };
}

async function writeSurvey(
  store: Store,
  name: string,
  entry: StoredSurvey,
  isNoted: boolean,
): Promise<TemporalStoreResult> {
  const key = largeKey(name);
  const small = isLargeSurvey(entry.survey) ? failure('quota-exceeded') : saveEntry(store, name, entry);
  if (small.reason !== 'quota-exceeded') {
    if (isNoted && removeKey(key)) void writeLargeRecord(key, undefined);
    return small;
  }
  // The note is written first, since the page may be closed before the record is complete.
  if (!isNoted && !writeMark(key, '')) return small;
  if (!(await writeLargeRecord(key, entry))) return small;
  writeMark(key, entry.savedAt);
  knownNotes.set(key, entry.savedAt);
  const { store: latest } = readTemporalSurveyStore();
  const { [name]: former, ...others } = latest;
  const isUnchanged = JSON.stringify(former) === JSON.stringify(store[name]);
  if (readEntry(former) && isUnchanged) writeStore(others);
  return {
    ok: true,
    persisted: true,
    reason: 'saved',
    prunedEmpty: 0,
    overSoftLimit: isOverLimit(latest),
  };
}

function saveEntry(store: Store, name: string, entry: StoredSurvey): TemporalStoreResult {
  const full = putEntry(store, name, entry);
  const pruned = listPrunedEntries(full, name);
  const next = Object.fromEntries(Object.entries(full).filter(([other]) => !pruned.includes(other)));
  const overSoftLimit = isOverLimit(next);
  const reason = writeStore(next);
  if (reason) return failure(reason, overSoftLimit);
  return { ok: true, persisted: true, reason: 'saved', prunedEmpty: pruned.length, overSoftLimit };
}

const isOverLimit = (store: Store) => Object.keys(store).length > temporalStoreSoftLimit;

function dropEmptyEntry(store: Store, name: string, surveyKey: string): TemporalStoreResult {
  const existing = readEntry(store[name] ?? store[surveyKey]);
  const isStoredEmpty = existing !== null && isEmptyTemporalSurvey(existing.survey);
  const { [name]: _, ...rest } = store;
  const next = isStoredEmpty ? rest : store;
  const reason = isStoredEmpty ? writeStore(next) : null;
  if (reason) return failure(reason);
  return {
    ok: true,
    persisted: isStoredEmpty,
    reason: 'empty-not-saved',
    prunedEmpty: isStoredEmpty ? 1 : 0,
    overSoftLimit: isOverLimit(next),
  };
}

/** The names of the empty surveys that make room for others, the oldest first. */
function listPrunedEntries(store: Store, kept: string): string[] {
  const surplus = Object.keys(store).length - temporalStoreSoftLimit;
  if (surplus <= 0) return [];
  const empty = Object.entries(store)
    .flatMap(([name, entry]) => {
      const read = name === kept ? null : readEntry(entry);
      return read && isEmptyTemporalSurvey(read.survey) ? [{ name, savedAt: read.savedAt }] : [];
    })
    .sort((a, b) => compareTexts(a.savedAt, b.savedAt));
  return empty.slice(0, surplus).map(({ name }) => name);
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
