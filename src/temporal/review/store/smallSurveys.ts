import { isRecord } from '../../../core/checks';
import { isStoreReadable, readText, tryWriteText } from '../../../platform/store/keyValueStore';
import { getUserScope } from '../../../platform/store/userScope';
import { compareTexts } from '../../isoDays';
import { isEmptyTemporalSurvey } from '../record/emptySurvey';
import { legacyKeyOf } from '../record/surveyKey';
import type { TemporalSurvey } from '../record/surveyModel';
import { readStoredSurvey, type StoredSurvey } from './storedSurvey';

/** The surveys of all perimeters, as one record among the device's small ones. Only very large ones aren't in it. */

export const storeKey = 'velunor:temporal-survey:v1';
/** When there are more surveys than this, empty ones are deleted. */
const temporalStoreSoftLimit = 24;

/** The stored entries by name. Each should be a `StoredSurvey`, but is checked when it is read. */
export type SurveyEntries = Record<string, unknown>;

export const temporalStoreEntryKey = (surveyKey: string) => `user:${getUserScope() ?? 'local'}:${surveyKey}`;

export const isOverLimit = (store: SurveyEntries) => Object.keys(store).length > temporalStoreSoftLimit;

interface ReadStore {
  /** Empty after an error. */
  store: SurveyEntries;
  error: 'storage-unavailable' | 'store-corrupt' | null;
}

export function readTemporalSurveyStore(): ReadStore {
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

/** Also finds surveys of older versions, which were stored without a user or under the perimeter's older key. */
export function loadSmallSurvey(
  surveyKey: string,
  legacyKey = legacyKeyOf(surveyKey),
): TemporalSurvey | null {
  const { store, error } = readTemporalSurveyStore();
  if (error) return null;
  const name = temporalStoreEntryKey(surveyKey);
  const names = [name, surveyKey, ...(legacyKey ? [temporalStoreEntryKey(legacyKey), legacyKey] : [])];
  for (const known of names) {
    const found = readStoredSurvey(store[known]);
    if (!found) continue;
    if (known !== name) writeStore(putEntry(store, name, found));
    return found.survey;
  }
  return null;
}

function writeStore(store: SurveyEntries): FailureReason | null {
  const written = tryWriteText(storeKey, JSON.stringify(store));
  if (written === 'written') return null;
  return written === 'full' ? 'quota-exceeded' : 'write-failed';
}

/** Stores a survey, and deletes empty ones when there are too many. */
export function saveSmallSurvey(
  store: SurveyEntries,
  name: string,
  entry: StoredSurvey,
): TemporalStoreResult {
  const full = putEntry(store, name, entry);
  const pruned = listPrunedEntries(full, name);
  const next = Object.fromEntries(Object.entries(full).filter(([other]) => !pruned.includes(other)));
  const overSoftLimit = isOverLimit(next);
  const reason = writeStore(next);
  if (reason) return failure(reason, overSoftLimit);
  return success('saved', overSoftLimit, pruned.length);
}

/**
 * Replaces an entry. If the former one can't be read it is kept under another name: a later version may understand it.
 */
function putEntry(store: SurveyEntries, name: string, entry: StoredSurvey): SurveyEntries {
  const former = store[name];
  const isReadable = former === undefined || readStoredSurvey(former) !== null;
  const aside = isReadable ? {} : { [`${name}:unread:${Date.now().toString(36)}`]: former };
  return { ...store, ...aside, [name]: entry };
}

/** The names of the empty surveys that make room for others, the oldest first. */
function listPrunedEntries(store: SurveyEntries, kept: string): string[] {
  const surplus = Object.keys(store).length - temporalStoreSoftLimit;
  if (surplus <= 0) return [];
  const empty = Object.entries(store)
    .flatMap(([name, entry]) => {
      const read = name === kept ? null : readStoredSurvey(entry);
      return read && isEmptyTemporalSurvey(read.survey) ? [{ name, savedAt: read.savedAt }] : [];
    })
    .sort((a, b) => compareTexts(a.savedAt, b.savedAt));
  return empty.slice(0, surplus).map(({ name }) => name);
}

/** What becomes of an empty survey: it isn't stored, and takes an empty one that is stored away with it. */
export function dropEmptySurvey(store: SurveyEntries, name: string, surveyKey: string): TemporalStoreResult {
  // An older version stored it without a user.
  const known = Object.hasOwn(store, name) ? name : surveyKey;
  const stored = readStoredSurvey(store[known]);
  if (!stored || !isEmptyTemporalSurvey(stored.survey)) {
    return success('empty-not-saved', isOverLimit(store));
  }
  const { [known]: _, ...others } = store;
  const reason = writeStore(others);
  if (reason) return failure(reason);
  return success('empty-not-saved', isOverLimit(others), 1);
}

/** Deletes a survey from the store, unless it was changed since the store was read as `before`. */
export function removeUnchanged(before: SurveyEntries, name: string): void {
  const { store } = readTemporalSurveyStore();
  const { [name]: former, ...others } = store;
  const isUnchanged = JSON.stringify(former) === JSON.stringify(before[name]);
  if (readStoredSurvey(former) && isUnchanged) writeStore(others);
}

/** What the user reads where a review wasn't saved. */
const failureMessages = {
  'invalid-data': 'O levantamento contém dados inválidos e não foi salvo.',
  'storage-unavailable': 'O armazenamento deste aparelho não está disponível.',
  'store-corrupt': 'Os levantamentos salvos neste aparelho estão corrompidos; nada foi sobrescrito.',
  'quota-exceeded': 'O armazenamento deste aparelho está cheio. Exporte uma cópia antes de liberar espaço.',
  'write-failed': 'Não foi possível salvar o levantamento neste aparelho.',
} as const;

export type FailureReason = keyof typeof failureMessages;

interface StoreChange {
  /** How many empty surveys were deleted. */
  prunedEmpty: number;
  overSoftLimit: boolean;
}

interface StoreSuccess extends StoreChange {
  ok: true;
  /** The store was written. */
  persisted: boolean;
  reason: 'saved' | 'empty-not-saved';
}

interface StoreFailure extends StoreChange {
  ok: false;
  persisted: false;
  reason: FailureReason;
  /** For the user. */
  message: string;
}

export type TemporalStoreResult = StoreSuccess | StoreFailure;

export const failure = (reason: FailureReason, overSoftLimit = false): StoreFailure => ({
  ok: false,
  persisted: false,
  reason,
  prunedEmpty: 0,
  overSoftLimit,
  message: failureMessages[reason],
});

export const success = (
  reason: StoreSuccess['reason'],
  overSoftLimit: boolean,
  prunedEmpty = 0,
): StoreSuccess => ({
  ok: true,
  persisted: reason === 'saved' || prunedEmpty > 0,
  reason,
  prunedEmpty,
  overSoftLimit,
});
