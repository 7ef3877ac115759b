import { getOfflineStore, type LookupEntry } from './offlineStore';
import {
  dedupeHits,
  emptyResult,
  foundResult,
  isFoundByCode,
  type PropertySearchHit,
  type PropertySearchResult,
  rankByName,
  type SearchedRegistry,
} from './searchHits';
import {
  classifySearchIntent,
  hasUsableName,
  hitNameTokens,
  listTextCodes,
  matchesNameTokens,
  type SearchFilter,
  searchedTokens,
} from './searchIntent';

type HeldEntry = LookupEntry & { version?: string };

/** Registries that no package holds. */
const unheldRegistries: Partial<Record<SearchFilter, SearchedRegistry[]>> = {
  all: ['embargo', 'iterpa'],
  embargo: ['embargo'],
  iterpa: ['iterpa'],
};

function lookupEntryToHit({ layerId, code, chunkId, featureIndex, version, nome, municipio, uf }: HeldEntry) {
  return { source: layerId, key: code, chunkId, featureIndex, version, nome, municipio, uf };
}

/** The rows of the packages that were last searched. */
let lastRead: { packages: string; entries: HeldEntry[] } | undefined;

/** The rows of every package, the newest package first, each place and code once. */
async function listHeldEntries(): Promise<HeldEntry[]> {
  const store = getOfflineStore();
  const packages = await store.listPackages();
  const key = packages.map(({ id, status }) => `${id} ${status}`).join();
  if (lastRead?.packages === key) return lastRead.entries;
  const byCode = new Map<string, HeldEntry>();
  for (const { id, sources } of packages) {
    for (const entry of (await store.getLookupIndex(id)) ?? []) {
      const place = `${entry.layerId}/${entry.chunkId}/${entry.featureIndex}/${entry.code}`;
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
  if (entries.length === 0) return emptyResult('unavailable', intent, unread);

  const answer = (found: PropertySearchHit[], foundIntent = intent): PropertySearchResult => ({
    ...foundResult(found, foundIntent, unread),
    isFromPackages: true,
  });
  const codes = new Set(listTextCodes(text));
  const byCode = dedupeHits(entries.filter(({ code }) => codes.has(code)).map(lookupEntryToHit));
  if (isFoundByCode(byCode, text)) return answer(byCode);
  const isNamed = hasUsableName(text);
  const tokens = searchedTokens(text);
  const byName = isNamed ? entries.filter((entry) => matchesNameTokens(tokens, hitNameTokens(entry))) : [];
  const found = rankByName(byName.map(lookupEntryToHit), byCode, text);
  if (found.length > 0) return answer(found, 'name_search');
  const status = !isNamed && intent === 'unknown' ? 'invalid' : 'not_found';
  return { ...emptyResult(status, intent, unread), isFromPackages: true };
}
