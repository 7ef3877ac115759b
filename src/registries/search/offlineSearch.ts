import { groupBy } from '../../core/groupBy';
import type { LookupEntry } from '../offline/offlineRecords';
import { getOfflineStore } from '../offline/offlineStore';
import { hitNameTokens, matchesNameTokens } from './nameWords';
import {
  emptyResult,
  findHits,
  foundResult,
  type ParcelHit,
  type PropertySearchResult,
  type SearchedRegistry,
} from './searchHits';
import { classifySearchIntent, type SearchFilter } from './searchIntent';

type HeldEntry = LookupEntry & { version?: string };

/** Registries that no package holds. */
const unheldRegistries: Partial<Record<SearchFilter, SearchedRegistry[]>> = {
  all: ['embargo', 'iterpa'],
  embargo: ['embargo'],
  iterpa: ['iterpa'],
};

function lookupEntryToHit(entry: HeldEntry): ParcelHit {
  const { layerId, code, chunkId, featureIndex, version, nome, municipio, uf } = entry;
  return { source: layerId, key: code, chunkId, featureIndex, version, nome, municipio, uf };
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
