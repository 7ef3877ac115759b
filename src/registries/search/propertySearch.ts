/*
 * Answers a typed text from the published lookup indexes of up to three registries. Their
 * manifests are loaded first and settle which of them can be asked; findHits then sets the order,
 * calling back through askIndexes for codes and, unless a code decides, for names. Failures gather
 * in one shared set, which in the end tells "not found" from "unavailable".
 */
import {
  type IndexId,
  isPublished,
  type LookupManifest,
  loadFreshLookupManifest,
  lookupCodes,
  searchNameShard,
} from './lookupIndex';
import { emptyResult, findHits, foundResult, type ParcelHit, type PropertySearchResult } from './searchHits';
import { classifySearchIntent } from './searchIntent';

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
        // One failing index costs only its own hits: as an empty list it lets Promise.all deliver
        // what the others found.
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
  // With one of three indexes unread and no hit this is still true, but a recognised text ends as
  // 'unavailable', since the unread index may hold the property.
  const isAnswered = manifests.some(Boolean) && unread.size < ids.length;
  if (isAnswered && intent === 'unknown') return emptyResult('invalid', intent);
  return emptyResult(isAnswered && unread.size === 0 ? 'not_found' : 'unavailable', intent, [...unread]);
}
