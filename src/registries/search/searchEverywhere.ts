import { groupBy } from '../../core/lists';
import { waitAtMost } from '../../platform/network/limitTime';
import type { LookupEntry } from '../offline/offlineRecords';
import { getOfflineStore } from '../offline/offlineStore';
import { embargoMaxHits, readEmbargoSearch, searchEmbargoes } from './embargoSearch';
import {
  type IndexId,
  isPublished,
  type LookupManifest,
  loadFreshLookupManifest,
  lookupCodes,
  searchNameShard,
} from './lookupIndex';
import {
  type EmbargoHit,
  emptyResult,
  findHits,
  foundResult,
  type ParcelHit,
  type PropertySearchResult,
  type SearchedRegistry,
} from './searchHits';
import { classifySearchIntent, type SearchFilter } from './searchIntent';
import { hitNameTokens, leaveOutPersonNumbers, matchesNameTokens } from './searchText';

/** Properties and embargoes share one list of this length. */
const maxMixedHits = 30;
/** How long found properties wait for embargoes that belong into the same list. */
const embargoGraceMs = 3000;
/** A connection that brought no answer by then counts as none, if the device has one. */
const patienceMs = 6000;

/**
 * The search behind "Localizar imóvel": on the device alone, or in everything that the filter names. Where a network is
 * there but brings nothing, the packages on the device answer.
 */
export async function searchEverywhere(
  typed: string,
  filter: SearchFilter,
  { offline }: { offline: boolean },
): Promise<PropertySearchResult> {
  // Alone, the number may also be the code of a property.
  const text = leaveOutPersonNumbers(typed) || typed;
  if (offline) {
    return filter === 'embargo'
      ? emptyResult('unavailable', 'unknown', ['embargo'])
      : searchOfflinePackages(text, filter);
  }
  const asked = searchOnline(text, filter);
  if (filter === 'embargo') return asked;
  const online = await waitAtMost(patienceMs, asked, () => undefined);
  if (online && (online.items.length > 0 || online.unread.length === 0)) return online;
  const held = await searchOfflinePackages(text, filter);
  return held.items.length > 0 ? held : asked;
}

const mayGoOn = (embargoes: readonly EmbargoHit[]) => embargoes.length >= embargoMaxHits;

async function searchOnline(text: string, filter: SearchFilter): Promise<PropertySearchResult> {
  if (filter === 'embargo') {
    if (!readEmbargoSearch(text)) return emptyResult('invalid', 'unknown');
    const embargoes = await searchEmbargoes(text);
    if (!embargoes) return emptyResult('unavailable', 'name_search', ['embargo']);
    const status = embargoes.length > 0 ? 'ok' : 'not_found';
    return { ...emptyResult(status, 'name_search'), items: embargoes, capped: mayGoOn(embargoes) };
  }
  if (filter !== 'all') return searchProperties(text, filter);
  const late = new AbortController();
  const embargoesAsked = searchEmbargoes(text, late.signal);
  const properties = await searchProperties(text, 'all');
  if (properties.items.length > 0) setTimeout(() => late.abort(), embargoGraceMs);
  const embargoes = await embargoesAsked;
  if (!embargoes) return { ...properties, unread: [...properties.unread, 'embargo'] };
  if (embargoes.length === 0) return properties;
  const room = Math.max(0, maxMixedHits - embargoes.length);
  const items = [...properties.items.slice(0, room), ...embargoes];
  const capped = properties.capped || properties.items.length > room || mayGoOn(embargoes);
  return { ...properties, status: 'ok', items, capped };
}

/** Searches the published indexes, first for a code and then for a name. Never fails. */
export async function searchProperties(
  text: string,
  filter: IndexId | 'all' = 'all',
): Promise<PropertySearchResult<ParcelHit>> {
  if (!text.trim()) return emptyResult('invalid', classifySearchIntent(text));
  const ids: IndexId[] = filter === 'all' ? ['sigef', 'car', 'iterpa'] : [filter];
  const manifests = await Promise.all(ids.map(loadFreshLookupManifest));
  const arePublished = await Promise.all(ids.map(isPublished));
  /** Those that can't be read, now or in the course of the search. */
  const unread = new Set(ids.filter((_, index) => !manifests[index] && arePublished[index]));

  const askIndexes = async (ask: (id: IndexId, manifest: LookupManifest) => Promise<ParcelHit[]>) => {
    const found = await Promise.all(
      ids.map((id, index) => {
        const manifest = manifests[index];
        if (!manifest) return [];
        return ask(id, manifest).catch(() => {
          unread.add(id);
          return [];
        });
      }),
    );
    return found.flat();
  };
  const { hits, intent } = await findHits(text, {
    byCodes: (codes) => askIndexes((id, manifest) => lookupCodes(id, manifest, codes)),
    byName: (words) => askIndexes((id, manifest) => searchNameShard(id, manifest, words)),
  });
  if (hits.length > 0) return foundResult(hits, intent, [...unread]);
  const isAnswered = manifests.some(Boolean) && unread.size < ids.length;
  if (isAnswered && intent === 'unknown') return emptyResult('invalid', intent);
  return emptyResult(isAnswered && unread.size === 0 ? 'not_found' : 'unavailable', intent, [...unread]);
}

type HeldEntry = LookupEntry & { version?: string };

/** Registries that no package holds. */
const unheldRegistries: Partial<Record<SearchFilter, SearchedRegistry[]>> = {
  all: ['embargo', 'iterpa'],
  embargo: ['embargo'],
  iterpa: ['iterpa'],
};

/** Searches what the packages on the device hold. Never fails. */
export async function searchOfflinePackages(
  text: string,
  filter: SearchFilter = 'all',
): Promise<PropertySearchResult<ParcelHit>> {
  const intent = classifySearchIntent(text);
  if (!text.trim()) return emptyResult('invalid', intent);
  const unread = unheldRegistries[filter] ?? [];
  const all = await listHeldEntries();
  const entries = filter === 'all' ? all : all.filter(({ baseId }) => baseId === filter);
  if (entries.length === 0) return emptyResult('unavailable', intent, unread);

  const keep = (isMeant: (entry: HeldEntry) => boolean) => entries.filter(isMeant).map(lookupEntryToHit);
  const { hits, intent: foundIntent } = await findHits(text, {
    byCodes: async (codes) => keep(({ code }) => codes.includes(code)),
    byName: async (words) => keep((entry) => matchesNameTokens(words, hitNameTokens(entry))),
  });
  const result =
    hits.length > 0
      ? foundResult(hits, foundIntent, unread)
      : emptyResult(foundIntent === 'unknown' ? 'invalid' : 'not_found', foundIntent, unread);
  return { ...result, isFromPackages: true };
}

/** The rows of the packages that were last searched, and these as they were then. */
let lastRead: { packages: string; entries: HeldEntry[] } | undefined;

/** The rows of every package, the newest package first. */
async function listHeldEntries(): Promise<HeldEntry[]> {
  const store = getOfflineStore();
  const packages = await store.listPackages();
  const key = JSON.stringify(packages);
  if (lastRead?.packages === key) return lastRead.entries;
  const indexes = await Promise.all(
    packages.map(({ id }) => store.getLookupIndex(id).catch(() => undefined)),
  );
  const rows = packages.flatMap(({ sources }, index) =>
    (indexes[index] ?? []).map((entry): HeldEntry => {
      const version = sources.find(({ baseId }) => baseId === entry.baseId)?.generatedAt;
      return { ...entry, version };
    }),
  );
  const entries = dropOlderRows(rows);
  // What the device could not read now, it may read for the next search.
  if (indexes.every(Boolean)) lastRead = { packages: key, entries };
  return entries;
}

/** Each property as its first publication has it: another one may list it at another place. */
function dropOlderRows(rows: readonly HeldEntry[]): HeldEntry[] {
  const properties = groupBy(rows, ({ version, layerId, chunkId, featureIndex }) =>
    [version, layerId, chunkId, featureIndex].join('/'),
  );
  const versions = new Map<string, string | undefined>();
  return [...properties.values()].flatMap((own) => {
    const { layerId, version } = own[0]!;
    const codes = new Set(own.map(({ code }) => code));
    const property = [layerId, ...codes].join('/');
    if (!versions.has(property)) versions.set(property, version);
    return versions.get(property) === version ? own : [];
  });
}

function lookupEntryToHit(entry: HeldEntry): ParcelHit {
  const { layerId, code, chunkId, featureIndex, version, nome, municipio, uf } = entry;
  return { source: layerId, key: code, chunkId, featureIndex, version, nome, municipio, uf };
}
