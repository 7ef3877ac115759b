import { LRUCache } from 'lru-cache';
import { hashText } from '../../core/hashText';
import { limitTime } from '../../platform/network/limitTime';
import { expireManifestSoon, keepAnswers, loadPublishedManifest } from '../datasets/datasetManifests';
import { datasetFolder } from '../datasets/datasets';
import { publishedFileUrl, readJsonObject } from '../datasets/publishedFiles';
import type { ParcelHit } from './searchHits';
import { hitNameTokens, matchesNameTokens } from './searchText';

/** The published index of a dataset: rows in files by code and by first letter of the name. */
export type IndexId = 'car' | 'sigef' | 'iterpa';

export interface LookupManifest {
  generatedAt?: string;
  /** The publication that it was built from. */
  datasetGeneratedAt?: string;
  buckets?: number;
  layers: string[];
  hasNameIndex?: boolean;
  nameShards?: string[];
}

/** In the index's short names: code, file, place in the file, name, municipality and state. */
interface LookupShardRow {
  /** Place of the layer in the manifest's list. */
  s: number;
  k: string;
  c: string;
  i: number;
  n?: string;
  m?: string;
  u?: string;
}

const lookupTtlMs = 60_000;
const lookupMissTtlMs = 5000;
const lookupTimeoutMs = 12_000;
const defaultBuckets = 256;

const shards = new LRUCache<string, ParcelHit[]>({ max: 40 });

const indexName = (id: IndexId) => `${id}-lookup-index`;

const lookupManifests = keepAnswers(loadLookupManifest, lookupTtlMs, lookupMissTtlMs);

async function loadLookupManifest(id: IndexId): Promise<LookupManifest | undefined> {
  try {
    const signal = limitTime(lookupTimeoutMs);
    const manifest = await readJsonObject(
      await fetch(`${datasetFolder(id)}/${indexName(id)}.json`, { cache: 'no-store', signal }),
    );
    return Array.isArray(manifest.layers) ? (manifest as unknown as LookupManifest) : undefined;
  } catch {
    return undefined;
  }
}

/** The index, when it fits the dataset as it is published now: packages on the device may be older. */
export async function loadFreshLookupManifest(id: IndexId): Promise<LookupManifest | undefined> {
  const [manifest, dataset] = await Promise.all([lookupManifests.get(id), loadPublishedManifest(id)]);
  if (!manifest?.datasetGeneratedAt || manifest.datasetGeneratedAt === dataset?.generatedAt) return manifest;
  // Newly published pairs don't arrive at the same moment.
  lookupManifests.expireSoon(id);
  expireManifestSoon(id);
  return undefined;
}

/** False only when it is known that there is no such dataset: then nothing of it is left unsearched. */
export async function isPublished(id: IndexId): Promise<boolean> {
  return (await loadPublishedManifest(id))?.layers.length !== 0;
}

export function lookupBucket(code: string, buckets: number): number {
  return hashText(code) % buckets;
}

export async function lookupCodes(
  id: IndexId,
  manifest: LookupManifest,
  codes: readonly string[],
): Promise<ParcelHit[]> {
  const found = await Promise.all(
    codes.map(async (code) => {
      const bucket = lookupBucket(code, manifest.buckets ?? defaultBuckets);
      return (await loadLookupShard(id, manifest, bucket)).filter(({ key }) => key === code);
    }),
  );
  return found.flat();
}

/** Only what was read is remembered, and that a file does not exist. */
async function loadLookupShard(
  id: IndexId,
  { generatedAt = '', datasetGeneratedAt: version, layers }: LookupManifest,
  shard: string | number,
): Promise<ParcelHit[]> {
  const key = `${id}/${generatedAt}/${shard}`;
  const known = shards.get(key);
  if (known) return known;
  const file = `${indexName(id)}/${shard}.json`;
  const response = await fetch(publishedFileUrl(id, file, generatedAt), {
    signal: limitTime(lookupTimeoutMs),
  });
  if (!response.ok && response.status !== 404) throw new Error(`HTTP ${response.status}`);
  const rows: unknown = response.ok ? await response.json() : [];
  if (!Array.isArray(rows)) throw new Error('not a list of rows');
  const hits = rows.map(
    ({ s, k, c, i, n, m, u }: LookupShardRow): ParcelHit => ({
      source: layers[s] ?? '',
      key: k,
      chunkId: c,
      featureIndex: i,
      version,
      nome: n,
      municipio: m,
      uf: u,
    }),
  );
  shards.set(key, hits);
  return hits;
}

export async function searchNameShard(
  id: IndexId,
  manifest: LookupManifest,
  tokens: readonly string[],
): Promise<ParcelHit[]> {
  const first = tokens[0]?.[0];
  if (!manifest.hasNameIndex || !first) return [];
  const letter = /\d/.test(first) ? '0' : first;
  if (manifest.nameShards && !manifest.nameShards.includes(letter)) return [];
  const rows = await loadLookupShard(id, manifest, `name_${letter}`);
  return rows.filter((row) => matchesNameTokens(tokens, hitNameTokens(row)));
}
