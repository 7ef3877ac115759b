/*
 * Loads the features of one background layer for a view and limits how many are handed on for
 * drawing. The box reader calls back into the chunk loader here, which checks each geometry, gives
 * it an id and remembers whole chunks across calls. The merged items are then cut to the limit,
 * those near the view first. Cached arrays are handed out again as they are, so they must not be
 * changed in place.
 */
import { LRUCache } from 'lru-cache';
import { isFinitePosition } from '../../core/checks';
import { bboxesOverlap } from '../../core/earth/lonLatBox';
import type { LonLat, LonLatBox } from '../../core/records';
import { type Attributes, findText } from '../attributes';
import { boxOfCoordinates } from '../boxes';
import {
  type GeoJsonFeature,
  type ReadOptions,
  type ReadState,
  readChunkFeatures,
} from '../datasets/publishedFiles';
import { type ChunkReader, readLayerInBox } from '../datasets/readLayerInBox';

/** A river, road, place or limit of the background map. Never selected. */
export interface BasemapFeature {
  id: string;
  geometry: BasemapGeometry;
  name?: string;
}

/**
 * Ties each type to the nesting of its coordinates; listDepths must agree with it, since the type
 * guard vouches for this union.
 */
export type BasemapGeometry =
  | { type: 'Point'; coordinates: LonLat }
  | { type: 'MultiPoint' | 'LineString'; coordinates: LonLat[] }
  | { type: 'MultiLineString' | 'Polygon'; coordinates: LonLat[][] }
  | { type: 'MultiPolygon'; coordinates: LonLat[][][] };

interface BasemapResult {
  features: BasemapFeature[];
  tooMany: boolean;
  state: ReadState;
}

const maxBasemapFeatures = 2000;

export const basemapFeatureName = (attributes: Attributes) => findText(attributes, ['nome', 'NOME']);

export async function loadBasemapFeaturesInView(
  layerId: string,
  view: LonLatBox,
  options: ReadOptions = {},
): Promise<BasemapResult> {
  const { items, state } = await readLayerInBox({
    id: 'basemap',
    layerId,
    box: view,
    readChunk: loadBasemapChunk,
    boxOf: ({ geometry }) => boxOfCoordinates(geometry.coordinates),
    // Leaves out the id, which contains chunk and index: a road repeated in two chunks gives the
    // same text here.
    identify: ({ name, geometry }) => JSON.stringify([name, geometry]),
    options,
  });
  return {
    features: chooseDrawn(items, view),
    tooMany: items.length >= maxBasemapFeatures,
    state,
  };
}

const chunkCache = new LRUCache<string, BasemapFeature[]>({
  maxSize: 20_000,
  // Sizes count features. The extra one gives an empty chunk a size above zero, which the cache
  // requires; a chunk of 2500 counts 2501, so seven such fit into 20,000.
  sizeCalculation: (features) => features.length + 1,
});

/** Only what was read is remembered: a cancelled or failed file is asked for again. */
const loadBasemapChunk: ChunkReader<BasemapFeature> = async (layer, chunk, version, options) => {
  // With the version in the key, a newly published file of the same name is not answered from the
  // older one.
  const key = `${version}/${chunk.file}`;
  const known = chunkCache.get(key);
  if (known) return { items: known, isWhole: true };
  const { features: content, isWhole } = await readChunkFeatures('basemap', version, chunk, options);
  // The index is taken before unusable geometries are dropped, so an id keeps naming the same
  // place in the file.
  const features = content.flatMap(({ geometry, properties }, index): BasemapFeature[] =>
    isBasemapGeometry(geometry)
      ? [
          {
            id: `${layer.id}:${chunk.id}:${index}`,
            geometry,
            name: basemapFeatureName(properties ?? {}),
          },
        ]
      : [],
  );
  if (isWhole) chunkCache.set(key, features);
  return { items: features, isWhole };
};

/** In how many lists, one inside the other, each kind of geometry holds its positions. */
const listDepths: Partial<Record<string, number>> = {
  Point: 0,
  MultiPoint: 1,
  LineString: 1,
  MultiLineString: 2,
  Polygon: 2,
  MultiPolygon: 3,
};

function isBasemapGeometry(geometry: GeoJsonFeature['geometry']): geometry is BasemapGeometry {
  const depth = listDepths[geometry?.type ?? ''];
  // Compared with undefined because a Point has depth 0, which is falsy.
  return depth !== undefined && holdsPositions(geometry?.coordinates, depth);
}

const holdsPositions = (part: unknown, depth: number): boolean =>
  depth === 0
    ? isFinitePosition(part)
    : Array.isArray(part) && part.every((inner) => holdsPositions(inner, depth - 1));

/** The files reach far beyond the view: what lies in it comes first when not everything can be drawn. */
function chooseDrawn(items: BasemapFeature[], view: LonLatBox): BasemapFeature[] {
  if (items.length <= maxBasemapFeatures) return items;
  // Judged by boxes, so a winding road counts as in view when its box overlaps the view, even if
  // its line passes beside it.
  const inView = new Set(
    items.filter(({ geometry }) => bboxesOverlap(boxOfCoordinates(geometry.coordinates), view)),
  );
  const beside = items.filter((item) => !inView.has(item));
  return [...inView, ...beside].slice(0, maxBasemapFeatures);
}
