/*
 * Turns a typed text into hits from the published lookup indexes, and a chosen hit back into the
 * feature it stands for. The search gathers the datasets that could not be read in `unread`, so
 * that an empty result can tell "not there" from "could not look". Resolving goes from the hit's
 * dataset to its layer, chunk and position, then checks by name or code that the feature is the
 * right one.
 */
import type { PublicFeature } from '../core/publicFeature';
import {
  type IndexId,
  isPublished,
  type LookupManifest,
  loadFreshLookupManifest,
  lookupCodes,
  searchNameShard,
} from './lookupIndex';
import { searchedCodeKeys } from './lookupRows';
import { loadDatasetManifest, loadHeldManifest, type ReadOptions } from './publishedFiles';
import {
  dedupeHits,
  emptyResult,
  foundResult,
  isFoundByCode,
  type PropertySearchHit,
  type PropertySearchResult,
  rankByName,
} from './searchHits';
import {
  classifySearchIntent,
  compactCode,
  hasUsableName,
  listTextCodes,
  normalizeNameText,
  type SearchFilter,
  searchedTokens,
} from './searchIntent';
import { loadDatasetChunk } from './staticDatasets';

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
  // `manifests` and `arePublished` run parallel to `ids`. A dataset without a manifest counts as
  // unread only if it is published.
  const unread = new Set(ids.filter((_, index) => !manifests[index] && arePublished[index]));

  const search = async (find: (id: IndexId, manifest: LookupManifest) => Promise<PropertySearchHit[]>) => {
    const found = await Promise.all(
      ids.map((id, index) => {
        const manifest = manifests[index];
        if (!manifest) return [];
        // One failing index costs its own hits alone; without the catch, `Promise.all` would
        // reject and lose those of the others. The set grows here, so results copy it after the
        // searches.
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
  // Stands before the test for unusable text: when no index could be read, the answer is
  // `unavailable`, not `invalid`.
  if (manifests.every((manifest) => !manifest) || unread.size === ids.length)
    return emptyResult('unavailable', intent, [...unread]);
  if (!isNamed && intent === 'unknown') return emptyResult('invalid', intent);
  // With one of three indexes unread and nothing in the other two, the unread one might still hold
  // the property, so `not_found` would claim too much.
  return emptyResult(unread.size > 0 ? 'unavailable' : 'not_found', intent, [...unread]);
}

/** The feature that a hit names; none when it can't be read or no longer stands where the index says. */
export async function resolveSearchHit(
  hit: PropertySearchHit,
  options: ReadOptions = {},
): Promise<PublicFeature | undefined> {
  const { source, chunkId, featureIndex, version } = hit;
  // The layer id tells the dataset by its beginning: `car-area-imovel` gives `car`, while
  // `sigef-snci` falls through to `sigef`.
  const id = source.startsWith('iterpa') ? 'iterpa' : source.startsWith('car') ? 'car' : 'sigef';
  try {
    // Chunk and position were counted in the publication that the hit came from, so its manifest
    // is preferred; the current one stands in when it is not held.
    const manifest =
      (version === undefined ? undefined : await loadHeldManifest(id, version)) ??
      (await loadDatasetManifest(id, options));
    const layer = manifest?.layers.find((candidate) => candidate.id === source);
    const chunk = layer?.chunks.find((candidate) => candidate.id === chunkId);
    if (!manifest || !layer || !chunk) return undefined;
    const { items: features } = await loadDatasetChunk(id)(layer, chunk, manifest.generatedAt, options);
    const atPlace = features[featureIndex];
    if (id === 'iterpa') return findNamed(features, atPlace, hit);
    // Parcels of one registration share its code, so a place in another publication tells nothing.
    return findCarrier(
      features,
      version === manifest.generatedAt ? atPlace : undefined,
      hit.key,
      searchedCodeKeys[id],
    );
  } catch {
    return undefined;
  }
}

/**
 * Two features that fit equally well give none, rather than a guess between them.
 */
const onlyOne = (features: readonly PublicFeature[]) => (features.length === 1 ? features[0] : undefined);

/** Glebas have no code that every state writes alike: the name that was shown decides. */
function findNamed(
  features: readonly PublicFeature[],
  atPlace: PublicFeature | undefined,
  { nome, key }: PropertySearchHit,
): PublicFeature | undefined {
  const wanted = normalizeNameText(nome ?? key);
  // Any attribute may hold the name, since layers call it differently, such as `nome_gleba` or
  // `nome`.
  const isNamed = ({ properties }: PublicFeature) =>
    Object.values(properties).some((value) => normalizeNameText(String(value ?? '')) === wanted);
  return atPlace && isNamed(atPlace) ? atPlace : onlyOne(features.filter(isNamed));
}

/** The index counts the file's features and the list holds only polygons: the code must agree. */
function findCarrier(
  features: readonly PublicFeature[],
  atPlace: PublicFeature | undefined,
  key: string,
  attributeNames: readonly string[],
): PublicFeature | undefined {
  const code = compactCode(key);
  // An empty code would equal every empty code attribute.
  if (!code) return undefined;
  const carriesCode = ({ properties }: PublicFeature) =>
    Object.entries(properties).some(
      ([name, value]) =>
        attributeNames.includes(name.toLowerCase()) && compactCode(String(value ?? '')) === code,
    );
  return atPlace && carriesCode(atPlace) ? atPlace : onlyOne(features.filter(carriesCode));
}
