import { LRUCache } from 'lru-cache';
import { featureBox } from '../../core/earth/featureGeometry';
import { bboxesOverlap } from '../../core/earth/lonLatBox';
import type { FeatureGeometry, PublicFeature } from '../../core/earth/publicFeature';
import { readProdesYear } from '../../core/prodesYears';
import type { LonLatBox } from '../../core/records';
import { bboxesOverlapStrict, withMargin } from '../boxes';
import { maxFeaturesInView, prodesLayerId } from '../publicLayers';
import type { DatasetId } from './datasets';
import { type ReadOptions, type ReadState, readChunkFeatures } from './publishedFiles';
import { type ChunkReader, readLayerInBox } from './readLayerInBox';
import { buildRegistryFeature, dedupeFeaturesById } from './registryFeature';

/** What a layer has in a view, and how much of it could be read. */
export interface LayerFeaturesResult {
  features: PublicFeature[];
  state: ReadState;
  /** There are more than the map draws. */
  tooManyFeatures: boolean;
  /** When what was read was published, the oldest of it; none where something is missing. */
  generatedAt?: string;
  loadedChunks: number;
  /** In the files read, near the view, and without repeated ids. */
  rawCount: number;
  visibleCount: number;
  dedupedCount: number;
}

/** Of all layers, kept for the next view. */
const maxKeptFeatures = 20_000;

/** A feature at its place in the file; none where the file has one without a polygon. */
type PlacedFeature = PublicFeature | undefined;

const chunkFeatureCache = new LRUCache<string, PlacedFeature[]>({
  maxSize: maxKeptFeatures,
  sizeCalculation: (features) => features.length + 1,
});

/** One file of a layer, place by place: indexes name a feature by its place. */
export function loadDatasetChunk(id: DatasetId): ChunkReader<PlacedFeature> {
  return async (layer, chunk, version, options) => {
    const key = `${id}/${version}/${chunk.file}`;
    const known = chunkFeatureCache.get(key);
    // An empty list may stand for a file that was missing: strict readers ask for it again.
    if (known && (known.length > 0 || !options.isStrict)) return { items: known, isWhole: true };
    const { features: content, isWhole } = await readChunkFeatures(id, version, chunk, options);
    const features = content.map((feature) => buildRegistryFeature(feature, layer, id));
    if (isWhole) chunkFeatureCache.set(key, features);
    return { items: features, isWhole };
  };
}

/** The features of a layer that the map draws in a view. Fails only when it is cancelled. */
export async function loadFeaturesInView(
  id: DatasetId,
  layerId: string,
  view: LonLatBox,
  options: ReadOptions = {},
): Promise<LayerFeaturesResult> {
  const { items, ...read } = await readFeaturesInBox(id, layerId, view, options);
  const visible = items.filter(({ geometry }) => bboxNearView(geometry, view));
  const deduped = dedupeFeaturesById(id, visible);
  return {
    ...read,
    features: deduped.slice(0, maxFeaturesInView),
    tooManyFeatures: deduped.length > maxFeaturesInView,
    rawCount: items.length,
    visibleCount: visible.length,
    dedupedCount: deduped.length,
  };
}

const readFeaturesInBox = (id: DatasetId, layerId: string, box: LonLatBox, options: ReadOptions) =>
  readLayerInBox({
    id,
    layerId,
    box,
    readChunk: loadChunkPolygons(id),
    boxOf: ({ geometry }) => featureBox(geometry),
    options,
  });

/** The polygons of one file of a layer. */
function loadChunkPolygons(id: DatasetId): ChunkReader<PublicFeature> {
  const loadPlaces = loadDatasetChunk(id);
  return async (...file) => {
    const { items, isWhole } = await loadPlaces(...file);
    return { items: items.filter((feature) => feature !== undefined), isWhole };
  };
}

/** Share of the view's width and height in which features beyond its edge are kept for the next pan. */
const viewMargin = 0.1;

export const bboxNearView = (geometry: FeatureGeometry, view: LonLatBox) =>
  bboxesOverlapStrict(featureBox(geometry), withMargin(view, viewMargin));

/** Also where they only touch. */
export const geometryIntersectsBbox = (geometry: FeatureGeometry, box: LonLatBox) =>
  bboxesOverlap(featureBox(geometry), box);

interface BoxFeaturesResult {
  features: PublicFeature[];
  state: ReadState;
  loadedChunks: number;
  generatedAt?: string;
  /** Of the yearly deforestation map, how far it goes in the region: all that was read counts, also beside the box. */
  latestYear?: number;
}

/** Every feature of a layer that meets the box, however many. Fails only when it is cancelled. */
export async function loadAllFeaturesInBbox(
  id: DatasetId,
  layerId: string,
  box: LonLatBox,
  options: ReadOptions = {},
): Promise<BoxFeaturesResult> {
  const { items, ...read } = await readFeaturesInBox(id, layerId, box, options);
  const meeting = items.filter(({ geometry }) => geometryIntersectsBbox(geometry, box));
  return {
    ...read,
    features: dedupeFeaturesById(id, meeting),
    latestYear: layerId === prodesLayerId ? findLatestYear(items) : undefined,
  };
}

function findLatestYear(clearings: readonly PublicFeature[]): number | undefined {
  const years = clearings.flatMap(({ properties }) => readProdesYear(properties) ?? []);
  return years.length > 0 ? years.reduce((latest, year) => Math.max(latest, year)) : undefined;
}
