import { LRUCache } from 'lru-cache';
import { featureBox } from '../core/featureGeometry';
import { readProdesYear } from '../core/prodesYears';
import type { FeatureGeometry, LonLatRing, PublicFeature } from '../core/publicFeature';
import type { LonLatBox } from '../core/webMercator';
import { dropPersonalData, splitFeatureProperties } from './personalData';
import { type GeoJsonFeature, type ReadOptions, type ReadState, readChunkFeatures } from './publishedFiles';
import { type ChunkReader, readLayerInBox } from './readLayerInBox';
import { readStatedHectares } from './statedArea';
import {
  codeAttributeKeys,
  type DatasetId,
  type DatasetLayer,
  type StaticSourceConfig,
  staticSources,
} from './staticSources';

/** What a layer has in a view, and how much of it could be read. */
export interface LayerFeaturesResult {
  features: PublicFeature[];
  state: ReadState;
  /** There are more than the map draws. */
  tooManyFeatures: boolean;
  /** When the files read were published; none where several publications answered. */
  generatedAt?: string;
  loadedChunks: number;
  /** In the files read, near the view, and without repeated ids. */
  rawCount: number;
  visibleCount: number;
  dedupedCount: number;
}

/** Of one layer. */
const maxFeaturesInView = 1500;
/** Share of the view's width and height in which features beyond its edge are kept for the next pan. */
const viewMargin = 0.1;
/** Of all layers, kept for the next view. */
const maxKeptFeatures = 20_000;

const chunkFeatureCache = new LRUCache<string, PublicFeature[]>({
  maxSize: maxKeptFeatures,
  sizeCalculation: (features) => features.length + 1,
});

const areaAttributeKeys = ['area_ha', 'area', 'area_hecta', 'area_calc_', 'qtd_area_p', 'area_total'];

type Attributes = Record<string, unknown>;

export function readAreaAttribute(attributes: Attributes): number | undefined {
  return areaAttributeKeys
    .map((key) => readStatedHectares(attributes[key]))
    .find((area) => area !== undefined);
}

function readCodeAttribute(attributes: Attributes): string {
  return codeAttributeKeys.map((key) => String(attributes[key] ?? '').trim()).find(Boolean) ?? '';
}

/**
 * What tells a feature from the others of its layer. INCRA's registries name every parcel of a property by the
 * property's code: there the parcel's own code counts, or the outline does.
 */
function identify(attributes: Attributes, geometry: FeatureGeometry, base: DatasetId): string {
  const code = readCodeAttribute(attributes);
  if (base !== 'sigef') return code || geometrySignature(geometry);
  const parcelCode = String(attributes.parcela_co ?? '').trim();
  return parcelCode || [code, geometrySignature(geometry)].filter(Boolean).join('~');
}

/** Stands in the id of a feature without a code of its own. */
function geometrySignature(geometry: FeatureGeometry): string {
  const ring = geometry.type === 'Polygon' ? geometry.coordinates[0] : geometry.coordinates[0]?.[0];
  if (!ring?.length) return 'g0';
  const describe = ([lon, lat]: LonLatRing[number]) => `${lon.toFixed(5)},${lat.toFixed(5)}`;
  return `${describe(ring[0]!)}~${describe(ring.at(-1)!)}~${ring.length}`;
}

function buildRegistryFeature(
  { geometry, properties }: GeoJsonFeature,
  layer: DatasetLayer,
  { idPrefix, keepAllProps, defaultDiagnostic }: StaticSourceConfig,
): PublicFeature | undefined {
  const isPolygon = geometry?.type === 'Polygon' || geometry?.type === 'MultiPolygon';
  if (!isPolygon || !Array.isArray(geometry.coordinates)) return undefined;
  const polygon = geometry as FeatureGeometry;
  const attributes = properties ?? {};
  return {
    id: `${idPrefix}_${layer.id}_${identify(attributes, polygon, idPrefix)}`,
    sourceId: layer.id,
    sourceLabel: layer.label,
    confidenceLevel: layer.confidenceLevel,
    geometry: polygon,
    // Reports read every attribute of the environmental layers; screens and projects never show persons.
    ...(keepAllProps
      ? { properties: attributes, sanitizedProperties: dropPersonalData(attributes) }
      : splitFeatureProperties(attributes)),
    areaHa: readAreaAttribute(attributes),
    isUsableAsProject: layer.usableAsProject,
    warning: layer.warning,
    diagnosticMessage: layer.usableAsProject
      ? (layer.diagnostic ?? defaultDiagnostic ?? layer.warning)
      : layer.warning,
  };
}

/** The polygons of one file of a layer. */
export function loadDatasetChunk(id: DatasetId): ChunkReader<PublicFeature> {
  const source = staticSources[id];
  return async (layer, chunk, version, options) => {
    const key = `${id}/${version}/${chunk.file}`;
    const known = chunkFeatureCache.get(key);
    // An empty list may stand for a file that was missing: strict readers ask for it again.
    if (known && (known.length > 0 || !options.isStrict)) return { items: known, isWhole: true };
    const { features: content, isWhole } = await readChunkFeatures(id, version, chunk, options);
    const features = content.flatMap((feature) => buildRegistryFeature(feature, layer, source) ?? []);
    if (isWhole) chunkFeatureCache.set(key, features);
    return { items: features, isWhole };
  };
}

/** Whether the geometry overlaps the view or its margin. */
function bboxNearView(geometry: FeatureGeometry, view: LonLatBox): boolean {
  const [west, south, east, north] = featureBox(geometry);
  const marginX = (view[2] - view[0]) * viewMargin;
  const marginY = (view[3] - view[1]) * viewMargin;
  return (
    west < view[2] + marginX &&
    east > view[0] - marginX &&
    south < view[3] + marginY &&
    north > view[1] - marginY
  );
}

/** Touching is enough. */
function geometryIntersectsBbox(geometry: FeatureGeometry, box: LonLatBox): boolean {
  const [west, south, east, north] = featureBox(geometry);
  return west <= box[2] && east >= box[0] && south <= box[3] && north >= box[1];
}

const haveSameAttributes = (one: PublicFeature, other: PublicFeature) =>
  JSON.stringify(one.properties) === JSON.stringify(other.properties);

/** Ids made of an outline say only where it begins: neighbours can begin at the corner that they share. */
const haveSameGround = (known: PublicFeature, { id, geometry }: PublicFeature) =>
  !id.endsWith(geometrySignature(geometry)) ||
  JSON.stringify(known.geometry.coordinates) === JSON.stringify(geometry.coordinates);

/**
 * Each feature once. Without a code of their own two embargoes on the same ground have one id, and so can two
 * neighbouring parcels: they are two, and the later one is numbered.
 */
function dropRepeatedFeatures(id: DatasetId, features: readonly PublicFeature[]): PublicFeature[] {
  const { keepAllProps } = staticSources[id];
  const areSame = (known: PublicFeature, feature: PublicFeature) =>
    haveSameGround(known, feature) && (!keepAllProps || haveSameAttributes(known, feature));
  const byId = new Map<string, PublicFeature>();
  for (const feature of features) {
    let ownId = feature.id;
    let known = byId.get(ownId);
    for (let number = 2; known && !areSame(known, feature); number++) {
      ownId = `${feature.id}~${number}`;
      known = byId.get(ownId);
    }
    if (!known) byId.set(ownId, ownId === feature.id ? feature : { ...feature, id: ownId });
  }
  return [...byId.values()];
}

/** The features of a layer that the map draws in a view. Fails only when it is cancelled. */
export async function loadFeaturesInView(
  id: DatasetId,
  layerId: string,
  view: LonLatBox,
  options: ReadOptions = {},
): Promise<LayerFeaturesResult> {
  const { items, loadedChunks, state, generatedAt } = await readLayerInBox(
    id,
    layerId,
    view,
    loadDatasetChunk(id),
    options,
  );
  const visible = items.filter(({ geometry }) => bboxNearView(geometry, view));
  const deduped = dropRepeatedFeatures(id, visible);
  return {
    features: deduped.slice(0, maxFeaturesInView),
    state,
    tooManyFeatures: deduped.length > maxFeaturesInView,
    generatedAt,
    loadedChunks,
    rawCount: items.length,
    visibleCount: visible.length,
    dedupedCount: deduped.length,
  };
}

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
  const { items, loadedChunks, state, generatedAt } = await readLayerInBox(
    id,
    layerId,
    box,
    loadDatasetChunk(id),
    options,
  );
  const meeting = items.filter(({ geometry }) => geometryIntersectsBbox(geometry, box));
  const years = layerId === 'prodes-desmatamento' ? items.map((item) => readProdesYear(item.properties)) : [];
  const latestYear = years.reduce<number>((latest, year) => Math.max(latest, year ?? 0), 0) || undefined;
  return { features: dropRepeatedFeatures(id, meeting), loadedChunks, state, generatedAt, latestYear };
}
