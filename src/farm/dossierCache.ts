import { dayMs, hourMs } from '../core/durations';
import { isFieldMode } from '../platform/fieldMode';
import { readJson, removeKey, writeJson } from '../platform/keyValueStore';
import { readLargeRecord, writeLargeRecord } from '../platform/largeRecords';
import { limitTime } from '../platform/limitTime';

export interface DossierCacheEntry<Data = unknown> {
  data: Data;
  /** Milliseconds since the epoch, as everywhere here. */
  fetchedAt: number;
}

/** What an outside service said, and when; `stale` when it can't be asked now and an old answer has to do. */
export interface DossierFetchResult<Data> extends DossierCacheEntry<Data> {
  stale: boolean;
}

/** How long an answer counts as new. */
const dossierLifetimesMs = {
  anm: dayMs,
  clima: 6 * hourMs,
  solo: 90 * dayMs,
  aptidao: 90 * dayMs,
  queimadas: hourMs,
  conab: 7 * dayMs,
};

type DossierKind = keyof typeof dossierLifetimesMs;

const dossierCacheKey = (kind: DossierKind, key: string) => `velunor:dossie:${kind}:${key}`;

/** Farms that round to the same point share an answer. */
export const pointCacheKey = (lat: number, lon: number) => `${lat.toFixed(2)},${lon.toFixed(2)}`;

function readDossierCache<Data>(kind: DossierKind, key: string): DossierCacheEntry<Data> | null {
  return checkEntry(readJson(dossierCacheKey(kind, key)));
}

function checkEntry<Data>(stored: unknown): DossierCacheEntry<Data> | null {
  const entry = stored as DossierCacheEntry<Data> | null | undefined;
  return typeof entry?.fetchedAt === 'number' ? entry : null;
}

export function writeDossierCache(
  kind: DossierKind,
  key: string,
  data: unknown,
  fetchedAt = Date.now(),
): void {
  writeJson(dossierCacheKey(kind, key), { data, fetchedAt } satisfies DossierCacheEntry);
}

interface AnswerStore {
  read: <Data>(kind: DossierKind, key: string) => Promise<DossierCacheEntry<Data> | null>;
  write: (kind: DossierKind, key: string, data: unknown, fetchedAt: number) => Promise<void>;
}

const smallAnswers: AnswerStore = {
  read: async (kind, key) => readDossierCache(kind, key),
  write: async (kind, key, data, fetchedAt) => writeDossierCache(kind, key, data, fetchedAt),
};

/** For answers that cover the whole country. */
export const largeAnswers: AnswerStore = {
  read: async (kind, key) => checkEntry(await readLargeRecord(dossierCacheKey(kind, key))),
  async write(kind, key, data, fetchedAt) {
    // Where it stood before it had a store of its own.
    removeKey(dossierCacheKey(kind, key));
    await writeLargeRecord(dossierCacheKey(kind, key), { data, fetchedAt } satisfies DossierCacheEntry);
  },
};

/** A time ahead of the clock was written while the clock was wrong: nobody knows how old that is. */
export function isYoungerThan(lifetimeMs: number, time: number): boolean {
  const ageMs = Date.now() - time;
  return ageMs >= 0 && ageMs < lifetimeMs;
}

export interface Asking {
  /** Whoever checks a farm wants to hear the source itself, however young the last answer is. */
  isAnew?: boolean;
}

interface Answers<Data> extends Asking {
  /** Another version, or a damaged store, may have left anything. */
  isOne: (data: unknown) => data is Data;
  store?: AnswerStore;
}

/** A young answer from the device, else a new one, else the old one marked as such, else nothing. Never throws. */
export async function cachedDossierFetch<Data>(
  kind: DossierKind,
  key: string,
  fetcher: () => Promise<Data>,
  { isOne, isAnew = false, store = smallAnswers }: Answers<Data>,
): Promise<DossierFetchResult<Data> | null> {
  const stored = await store.read<Data>(kind, key);
  const kept = stored && isOne(stored.data) ? stored : null;
  const isYoung = kept && isYoungerThan(dossierLifetimesMs[kind], kept.fetchedAt);
  if (isYoung && !isAnew) return { ...kept, stale: false };
  try {
    const data = await fetcher();
    const fetchedAt = Date.now();
    await store.write(kind, key, data, fetchedAt);
    return { data, fetchedAt, stale: false };
  } catch {
    return kept && { ...kept, stale: true };
  }
}

/** The answer is what its reader takes it for: whatever doesn't fit fails there. */
export async function fetchServiceJson<Answer>(
  address: string,
  limitMs = 20_000,
  options: RequestInit = {},
): Promise<Answer> {
  if (isFieldMode()) throw new Error('Field mode asks nothing of the network.');
  const answer = await fetch(address, { ...options, signal: limitTime(limitMs) });
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
  return answer.json();
}
