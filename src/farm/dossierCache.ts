import { dayMs, hourMs, isYoungerThan } from '../core/dates';
import type { LonLatRing } from '../core/earth/publicFeature';
import { hashText } from '../core/hashText';
import { isFiniteNumber } from '../core/numbers';
import { isFieldMode } from '../platform/network/fieldMode';
import { limitTime } from '../platform/network/limitTime';
import { readJson, removeKey, writeJson } from '../platform/store/keyValueStore';
import { readLargeRecord, writeLargeRecord } from '../platform/store/largeRecords';
import { type Form, recordOf } from './recordForms';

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

/** Farms that round to the same point share an answer. */
export const pointCacheKey = (lat: number, lon: number) => `${lat.toFixed(2)},${lon.toFixed(2)}`;

/** The same outline has the same text: answers that are kept are found by it. */
export function outlineKey(rings: readonly LonLatRing[]): string {
  const outline = rings
    .map((ring) => ring.map(([lon, lat]) => `${lon.toFixed(6)},${lat.toFixed(6)}`).join(' '))
    .join(';');
  const count = rings.reduce((sum, ring) => sum + ring.length, 0);
  return [hashText(outline), hashText(`${count} ${outline}`)].map((hash) => hash.toString(36)).join('');
}

/** Where answers are kept. */
interface AnswerStore {
  read: (name: string) => Promise<unknown>;
  write: (name: string, entry: DossierCacheEntry) => Promise<void>;
}

const smallAnswers: AnswerStore = {
  read: async (name) => readJson(name),
  write: async (name, entry) => void writeJson(name, entry),
};

/** For answers that cover the whole country. */
export const largeAnswers: AnswerStore = {
  read: readLargeRecord,
  async write(name, entry) {
    // Where it stood before it had a store of its own.
    removeKey(name);
    await writeLargeRecord(name, entry);
  },
};

export interface Asking {
  /** Whoever checks a farm wants to hear the source itself, however young the last answer is. */
  isAnew?: boolean;
}

interface Answers<Data> extends Asking {
  /** Another version, or a damaged store, may have left anything. */
  isOne: Form<Data>;
  store?: AnswerStore;
}

/** A young answer from the device, else a new one, else the old one marked as such, else nothing. Never throws. */
export async function cachedDossierFetch<Data>(
  kind: DossierKind,
  key: string,
  fetcher: () => Promise<Data>,
  { isOne, isAnew = false, store = smallAnswers }: Answers<Data>,
): Promise<DossierFetchResult<Data> | null> {
  const kept = await readDossierCache(kind, key, isOne, store);
  if (kept && !isAnew && isYoungerThan(dossierLifetimesMs[kind], kept.fetchedAt)) {
    return { ...kept, stale: false };
  }
  try {
    return { ...(await writeDossierCache(kind, key, await fetcher(), store)), stale: false };
  } catch {
    return kept && { ...kept, stale: true };
  }
}

export const dossierCacheKey = (kind: DossierKind, key: string) => `velunor:dossie:${kind}:${key}`;

export async function readDossierCache<Data>(
  kind: DossierKind,
  key: string,
  isOne: Form<Data>,
  store: AnswerStore,
): Promise<DossierCacheEntry<Data> | null> {
  const isEntry = recordOf<DossierCacheEntry<Data>>({ data: isOne, fetchedAt: isFiniteNumber });
  const stored = await store.read(dossierCacheKey(kind, key));
  return isEntry(stored) ? stored : null;
}

export async function writeDossierCache<Data>(
  kind: DossierKind,
  key: string,
  data: Data,
  store: AnswerStore,
): Promise<DossierCacheEntry<Data>> {
  const entry = { data, fetchedAt: Date.now() };
  await store.write(dossierCacheKey(kind, key), entry);
  return entry;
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
