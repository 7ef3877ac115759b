import type { PublicFeature } from '../../core/earth/publicFeature';
import { loadDatasetManifest, loadHeldManifest } from '../datasets/datasetManifests';
import type { ReadOptions } from '../datasets/publishedFiles';
import { loadDatasetChunk } from '../datasets/staticDatasets';
import type { IndexId } from './lookupIndex';
import { searchedCodeKeys } from './lookupRows';
import type { ParcelHit } from './searchHits';
import { compactCode, normalizeNameText } from './searchText';

/** The feature that a hit names; none when it can't be read or no longer stands where the index says. */
export async function resolveSearchHit(
  hit: ParcelHit,
  options: ReadOptions = {},
): Promise<PublicFeature | undefined> {
  const { source, chunkId, featureIndex, version } = hit;
  const id = datasetOf(source);
  try {
    const manifest =
      (version === undefined ? undefined : await loadHeldManifest(id, version)) ??
      (await loadDatasetManifest(id, options));
    const layer = manifest?.layers.find((candidate) => candidate.id === source);
    const chunk = layer?.chunks.find((candidate) => candidate.id === chunkId);
    if (!manifest || !layer || !chunk) return undefined;
    const { items: places } = await loadDatasetChunk(id)(layer, chunk, manifest.generatedAt, options);
    const features = places.filter((feature) => feature !== undefined);
    const atPlace = places[featureIndex];
    if (id === 'iterpa') return findNamed(features, atPlace, hit);
    // Parcels of one registration share its code, so a place in another publication tells nothing.
    const isSamePublication = version === manifest.generatedAt;
    // What the hit names has no polygon: another parcel with its code is not the one.
    if (isSamePublication && !atPlace && featureIndex < places.length) return undefined;
    return findCarrier(features, isSamePublication ? atPlace : undefined, hit.key, searchedCodeKeys[id]);
  } catch {
    return undefined;
  }
}

/** Layers are called after the dataset that has them. */
function datasetOf(layerId: string): IndexId {
  if (layerId.startsWith('iterpa')) return 'iterpa';
  return layerId.startsWith('car') ? 'car' : 'sigef';
}

const onlyOne = (features: readonly PublicFeature[]) => (features.length === 1 ? features[0] : undefined);

/** Glebas have no code that every state writes alike: the name that was shown decides. */
function findNamed(
  features: readonly PublicFeature[],
  atPlace: PublicFeature | undefined,
  { nome, key }: ParcelHit,
): PublicFeature | undefined {
  const wanted = normalizeNameText(nome ?? key);
  const isNamed = ({ properties }: PublicFeature) =>
    Object.values(properties).some((value) => normalizeNameText(String(value ?? '')) === wanted);
  return atPlace && isNamed(atPlace) ? atPlace : onlyOne(features.filter(isNamed));
}

/** The feature at the place, if it carries the code; else the only one that does. */
function findCarrier(
  features: readonly PublicFeature[],
  atPlace: PublicFeature | undefined,
  key: string,
  attributeNames: readonly string[],
): PublicFeature | undefined {
  const code = compactCode(key);
  if (!code) return undefined;
  const carriesCode = ({ properties }: PublicFeature) =>
    Object.entries(properties).some(
      ([name, value]) =>
        attributeNames.includes(name.toLowerCase()) && compactCode(String(value ?? '')) === code,
    );
  return atPlace && carriesCode(atPlace) ? atPlace : onlyOne(features.filter(carriesCode));
}
