import { LRUCache } from 'lru-cache';
import { hashText } from '../core/hashText';
import type { PublicFeature } from '../core/publicFeature';
import { limitTime } from '../platform/limitTime';
import {
  expireManifestSoon,
  loadDatasetManifest,
  loadHeldManifest,
  loadPublishedManifest,
  type ReadOptions,
  readJsonObject,
} from './publishedFiles';
import {
  classifySearchIntent,
  compactCode,
  hasUsableName,
  hitNameTokens,
  isNumberSearch,
  listTextCodes,
  matchesNameTokens,
  normalizeNameText,
  type SearchFilter,
  type SearchIntent,
  searchedTokens,
  writeOutSaints,
} from './searchIntent';
import { loadDatasetChunk } from './staticDatasets';
import { staticSources } from './staticSources';

/** A property, gleba or embargo that a search found. */
export interface PropertySearchHit {
  /** Id of the layer that has it. */
  source: string;
  /** The code that matched. */
  key: string;
  chunkId: string;
  /** Place of the feature in its file. */
  featureIndex: number;
  /** Publication that the place belongs to. */
  version?: string;
  nome?: string;
  municipio?: string;
  uf?: string;
  /** Middle of an embargoed area. */
  lat?: number;
  lon?: number;
  /** Everything that the service tells of an embargo. */
  attributes?: Record<string, unknown>;
}

export type SearchedRegistry = 'car' | 'sigef' | 'iterpa' | 'embargo';

export interface PropertySearchResult {
  status: 'ok' | 'too_many' | 'invalid' | 'not_found' | 'unavailable';
  intent: SearchIntent;
  items: PropertySearchHit[];
  /** Some were left out. */
  capped: boolean;
  /** Registries that belong to the search but could not be asked. */
  unread: SearchedRegistry[];
  /** Only what packages on the device hold was searched. */
  isFromPackages?: boolean;
}

const maxSearchHits = 50;

/** The published index of a dataset: rows in files by code and by first letter of the name. */
type IndexId = 'car' | 'sigef' | 'iterpa';

interface LookupManifest {
  generatedAt?: string;
  /** The publication that it was built from. */
  datasetGeneratedAt?: string;
  buckets?: number;
  layers: string[];
  hasNameIndex?: boolean;
  nameShards?: string[];
}

interface LookupShardRow {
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

interface KeptLookupManifest {
  manifest: Promise<LookupManifest | undefined>;
  expiresAt: number;
}

const lookupManifests = new Map<IndexId, KeptLookupManifest>();
const shards = new LRUCache<string, PropertySearchHit[]>({ max: 40 });

const indexFolder = (id: IndexId) => `${staticSources[id].folder}/${id}-lookup-index`;

function loadLookupManifest(id: IndexId): Promise<LookupManifest | undefined> {
  const known = lookupManifests.get(id);
  if (known && known.expiresAt > Date.now()) return known.manifest;
  const kept: KeptLookupManifest = {
    manifest: fetch(`${indexFolder(id)}.json`, { cache: 'no-store', signal: limitTime(lookupTimeoutMs) })
      .then(readJsonObject)
      .then((manifest) =>
        Array.isArray(manifest.layers) ? (manifest as unknown as LookupManifest) : undefined,
      )
      .catch(() => undefined),
    expiresAt: Number.POSITIVE_INFINITY,
  };
  lookupManifests.set(id, kept);
  void kept.manifest.then((manifest) => {
    kept.expiresAt = Date.now() + (manifest ? lookupTtlMs : lookupMissTtlMs);
  });
  return kept.manifest;
}

/** The index, when it fits the dataset as it is published now: packages on the device may be older. */
async function loadFreshLookupManifest(id: IndexId): Promise<LookupManifest | undefined> {
  const [manifest, dataset] = await Promise.all([loadLookupManifest(id), loadPublishedManifest(id)]);
  if (!manifest?.datasetGeneratedAt || manifest.datasetGeneratedAt === dataset?.generatedAt) return manifest;
  // Newly published pairs don't arrive at the same moment.
  const kept = lookupManifests.get(id)!;
  kept.expiresAt = Math.min(kept.expiresAt, Date.now() + lookupMissTtlMs);
  expireManifestSoon(id);
  return undefined;
}

/** False only when it is known that there is no such dataset: then nothing of it is left unsearched. */
async function isPublished(id: IndexId): Promise<boolean> {
  return (await loadPublishedManifest(id))?.layers.length !== 0;
}

export function lookupBucket(code: string, buckets: number): number {
  return hashText(code) % buckets;
}

/** Only what was read is remembered, and that a file does not exist. */
async function loadLookupShard(
  id: IndexId,
  { generatedAt = '', datasetGeneratedAt: version, layers }: LookupManifest,
  shard: string | number,
): Promise<PropertySearchHit[]> {
  const key = `${id}/${generatedAt}/${shard}`;
  const known = shards.get(key);
  if (known) return known;
  const query = generatedAt && `?v=${encodeURIComponent(generatedAt)}`;
  const response = await fetch(`${indexFolder(id)}/${shard}.json${query}`, {
    signal: limitTime(lookupTimeoutMs),
  });
  if (!response.ok && response.status !== 404) throw new Error(`HTTP ${response.status}`);
  const rows: unknown = response.ok ? await response.json() : [];
  if (!Array.isArray(rows)) throw new Error('not a list of rows');
  const hits = rows.map(
    ({ s, k, c, i, n, m, u }: LookupShardRow): PropertySearchHit => ({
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

async function lookupCodes(
  id: IndexId,
  manifest: LookupManifest,
  codes: readonly string[],
): Promise<PropertySearchHit[]> {
  const found = await Promise.all(
    codes.map(async (code) => {
      const bucket = lookupBucket(code, manifest.buckets ?? defaultBuckets);
      return (await loadLookupShard(id, manifest, bucket)).filter(({ key }) => key === code);
    }),
  );
  return found.flat();
}

async function searchNameShard(
  id: IndexId,
  manifest: LookupManifest,
  tokens: readonly string[],
): Promise<PropertySearchHit[]> {
  const first = tokens[0]?.[0];
  if (!manifest.hasNameIndex || !first) return [];
  const letter = /\d/.test(first) ? '0' : first;
  if (manifest.nameShards && !manifest.nameShards.includes(letter)) return [];
  const rows = await loadLookupShard(id, manifest, `name_${letter}`);
  return rows.filter((row) => matchesNameTokens(tokens, hitNameTokens(row)));
}

export function dedupeHits(hits: readonly PropertySearchHit[]): PropertySearchHit[] {
  const byPlace = new Map<string, PropertySearchHit>();
  for (const hit of hits) {
    const place = `${hit.source}/${hit.chunkId}/${hit.featureIndex}`;
    if (!byPlace.has(place)) byPlace.set(place, hit);
  }
  return [...byPlace.values()];
}

/**
 * Whether a code alone says which property is meant. Beside a name a short number may be a part of it ("Km 140"), and
 * many registrations share it.
 */
export function isFoundByCode(byCode: readonly PropertySearchHit[], text: string): boolean {
  return byCode.some(({ key }) => !/^\d{3,8}$/.test(key)) || (byCode.length > 0 && isNumberSearch(text));
}

/** Those of the searched name, then those that share only its number; of these, without any namesake, all. */
export function rankByName(
  byName: readonly PropertySearchHit[],
  byNumber: readonly PropertySearchHit[],
  text: string,
): PropertySearchHit[] {
  const words = searchedTokens(text).filter((token) => !/\d/.test(token));
  const sharesWord = (hit: PropertySearchHit) =>
    words.some((word) => matchesNameTokens([word], hitNameTokens(hit)));
  // "Chácara Boa Vista" before all the farms of that name: a list has its end.
  const writeOut = (name: string) => writeOutSaints(normalizeNameText(name)).replace(/\W+/g, ' ');
  const searched = writeOut(text);
  const isWhole = ({ nome }: PropertySearchHit) => !!nome && searched.startsWith(writeOut(nome));
  const wholeFirst = [...byName.filter(isWhole), ...byName.filter((hit) => !isWhole(hit))];
  const alike = byNumber.filter(sharesWord);
  const others = byName.length > 0 ? [] : byNumber.filter((hit) => !sharesWord(hit));
  return dedupeHits([...wholeFirst, ...alike, ...others]);
}

/** The found hits, cut to what a list can show. */
export function foundResult(
  hits: readonly PropertySearchHit[],
  intent: SearchIntent,
  unread: SearchedRegistry[],
): PropertySearchResult {
  const capped = hits.length > maxSearchHits;
  return { status: capped ? 'too_many' : 'ok', intent, items: hits.slice(0, maxSearchHits), capped, unread };
}

export function emptyResult(
  status: PropertySearchResult['status'],
  intent: SearchIntent,
  unread: SearchedRegistry[] = [],
): PropertySearchResult {
  return { status, intent, items: [], capped: false, unread };
}

/** Searches the published indexes, first for a code and then for a name. Never fails. */
export async function searchProperties(
  text: string,
  filter: SearchFilter = 'all',
): Promise<PropertySearchResult> {
  const intent = classifySearchIntent(text);
  if (!text.trim()) return emptyResult('invalid', intent);
  const ids: IndexId[] = filter === 'all' ? ['sigef', 'car', 'iterpa'] : [filter as IndexId];
  const manifests = await Promise.all(ids.map(loadFreshLookupManifest));
  const arePublished = await Promise.all(ids.map(isPublished));
  const unread = new Set(ids.filter((_, index) => !manifests[index] && arePublished[index]));

  const search = async (find: (id: IndexId, manifest: LookupManifest) => Promise<PropertySearchHit[]>) => {
    const found = await Promise.all(
      ids.map((id, index) => {
        const manifest = manifests[index];
        if (!manifest) return [];
        return find(id, manifest).catch(() => {
          unread.add(id);
          return [];
        });
      }),
    );
    return found.flat();
  };

  const codes = listTextCodes(text);
  const byCode = dedupeHits(await search((id, manifest) => lookupCodes(id, manifest, codes)));
  if (isFoundByCode(byCode, text)) return foundResult(byCode, intent, [...unread]);

  const isNamed = hasUsableName(text);
  const tokens = searchedTokens(text);
  const byName = isNamed ? await search((id, manifest) => searchNameShard(id, manifest, tokens)) : [];
  const found = rankByName(byName, byCode, text);
  if (found.length > 0) return foundResult(found, 'name_search', [...unread]);
  if (manifests.every((manifest) => !manifest) || unread.size === ids.length)
    return emptyResult('unavailable', intent, [...unread]);
  if (!isNamed && intent === 'unknown') return emptyResult('invalid', intent);
  return emptyResult(unread.size > 0 ? 'unavailable' : 'not_found', intent, [...unread]);
}

const codeKeys = {
  car: ['cod_imovel', 'codigo_imovel'],
  sigef: [
    'parcela_co',
    'art',
    'codigo_imo',
    'registro_m',
    'cod_imovel',
    'num_certif',
    'num_proces',
    'cd_sipra',
  ],
};

/** The feature that a hit names; none when it can't be read or no longer stands where the index says. */
export async function resolveSearchHit(
  { source, key, chunkId, featureIndex, version, nome }: PropertySearchHit,
  options: ReadOptions = {},
): Promise<PublicFeature | undefined> {
  const id = source.startsWith('iterpa') ? 'iterpa' : source.startsWith('car') ? 'car' : 'sigef';
  try {
    const manifest =
      (version === undefined ? undefined : await loadHeldManifest(id, version)) ??
      (await loadDatasetManifest(id, options));
    const layer = manifest?.layers.find((candidate) => candidate.id === source);
    const chunk = layer?.chunks.find((candidate) => candidate.id === chunkId);
    if (!manifest || !layer || !chunk) return undefined;
    const { items: features } = await loadDatasetChunk(id)(layer, chunk, manifest.generatedAt, options);
    const atPlace = features[featureIndex];
    if (id === 'iterpa') {
      // Glebas have no code that every state writes alike: the name that was shown decides.
      const wanted = normalizeNameText(nome ?? key);
      const isNamed = ({ properties }: PublicFeature) =>
        Object.values(properties).some((value) => normalizeNameText(String(value ?? '')) === wanted);
      const named = features.filter(isNamed);
      return atPlace && isNamed(atPlace) ? atPlace : named.length === 1 ? named[0] : undefined;
    }
    // The index counts the file's features and the list holds only polygons: the code must agree. Parcels of one
    // registration share theirs, so a place in another publication tells nothing.
    const code = compactCode(key);
    const carriesCode = ({ properties }: PublicFeature) =>
      Object.entries(properties).some(
        ([name, value]) =>
          codeKeys[id].includes(name.toLowerCase()) && compactCode(String(value ?? '')) === code,
      );
    if (!code) return undefined;
    if (version === manifest.generatedAt && atPlace && carriesCode(atPlace)) return atPlace;
    const carriers = features.filter(carriesCode);
    return carriers.length === 1 ? carriers[0] : undefined;
  } catch {
    return undefined;
  }
}
