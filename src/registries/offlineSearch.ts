/*
 * Searches the lookup rows of the downloaded packages by code or by name, without a network.
 * listHeldEntries gathers the rows of all packages into one list and keeps it in lastRead until
 * the packages change. searchOfflinePackages narrows that list to the chosen registry, lets
 * findHits decide which codes or words to look for, and marks the result as coming from packages.
 */
import { findHits } from './findHits';
import { hitNameTokens, matchesNameTokens } from './nameWords';
import type { LookupEntry } from './offlineRecords';
import { getOfflineStore } from './offlineStore';
import {
  emptyResult,
  foundResult,
  type PropertySearchHit,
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

function lookupEntryToHit(entry: HeldEntry): PropertySearchHit {
  const { layerId, code, chunkId, featureIndex, version, nome, municipio, uf } = entry;
  return { source: layerId, key: code, chunkId, featureIndex, version, nome, municipio, uf };
}

/** The rows of the packages that were last searched. */
let lastRead: { packages: string; entries: HeldEntry[] } | undefined;

/** The rows of every package, the newest package first, each place and code once. */
async function listHeldEntries(): Promise<HeldEntry[]> {
  const store = getOfflineStore();
  const packages = await store.listPackages();
  // The status is part of the key because a download writes its rows before its final status: rows
  // read too early are read again once the status changes.
  const key = packages.map(({ id, status }) => `${id} ${status}`).join();
  if (lastRead?.packages === key) return lastRead.entries;
  const byCode = new Map<string, HeldEntry>();
  for (const { id, sources } of packages) {
    for (const entry of (await store.getLookupIndex(id)) ?? []) {
      const place = `${entry.layerId}/${entry.chunkId}/${entry.featureIndex}/${entry.code}`;
      // Overlapping packages can hold the same file. The newest package comes first, so its row
      // and version win.
      if (byCode.has(place)) continue;
      const version = sources.find(({ baseId }) => baseId === entry.baseId)?.generatedAt;
      byCode.set(place, { ...entry, version });
    }
  }
  lastRead = { packages: key, entries: [...byCode.values()] };
  return lastRead.entries;
}

/** Searches what the packages on the device hold. Never fails. */
export async function searchOfflinePackages(
  text: string,
  filter: SearchFilter = 'all',
): Promise<PropertySearchResult> {
  const intent = classifySearchIntent(text);
  if (!text.trim()) return emptyResult('invalid', intent);
  const unread = unheldRegistries[filter] ?? [];
  const all = await listHeldEntries();
  const entries = filter === 'all' ? all : all.filter(({ baseId }) => baseId === filter);
  // "unavailable" means that there was nothing to search in, unlike "not_found" below.
  if (entries.length === 0) return emptyResult('unavailable', intent, unread);

  const keep = (isMeant: (entry: HeldEntry) => boolean) => entries.filter(isMeant).map(lookupEntryToHit);
  const { hits, intent: foundIntent } = await findHits(text, {
    byCodes: async (codes) => keep(({ code }) => codes.includes(code)),
    byName: async (words) => keep((entry) => matchesNameTokens(words, hitNameTokens(entry))),
  });
  // A text that findHits couldn't classify is called invalid, not missing. Registries that
  // packages don't hold are named in either case, so that no hit there isn't taken for an answer.
  const result =
    hits.length > 0
      ? foundResult(hits, foundIntent, unread)
      : emptyResult(foundIntent === 'unknown' ? 'invalid' : 'not_found', foundIntent, unread);
  return { ...result, isFromPackages: true };
}
