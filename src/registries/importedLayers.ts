import { getMainPolygonRings, listOuterRings, lonLatRingArea } from '../core/featureGeometry';
import { isRecord } from '../core/isRecord';
import type { FeatureGeometry, LonLat, LonLatRing, PublicFeature } from '../core/publicFeature';
import { nameInLowerCase } from './attributes';
import { extractGeoJsonFeatures } from './geoJsonText';
import { type LocateMetres, locateUnnamedMetres } from './locateMetres';
import { newFeatureId } from './newFeatureId';
import { splitFeatureProperties } from './personalData';
import { findPublicSource } from './publicSources';
import { readStatedHectares } from './statedArea';

interface ImportOptions {
  sourceId?: string;
  layerName?: string;
  locateMetres?: LocateMetres;
}

/** What a file draws besides the areas that the map shows. */
export interface LeftOutShapes {
  points: number;
  lines: number;
  /** Areas without a usable outline, and whatever else. */
  unread: number;
}

interface VectorLayer {
  features: PublicFeature[];
  leftOut: LeftOutShapes;
  /** The file ends in the middle, or is damaged. */
  isBroken: boolean;
}

export const vectorLayerExtensions = ['.geojson', '.json', '.js'];

/** The polygons of a vector file; none when it holds nothing of the kind. */
export function parseVectorLayerFile(text: string, fileName: string): VectorLayer {
  const { features: given, layerName, locateMetres, isBroken } = extractGeoJsonFeatures(text);
  const baseName = fileName.replace(/\.(geojson|json|js)$/i, '').replace(/[_-]/g, ' ');
  const options = { layerName: layerName ?? baseName, locateMetres };
  const shapes = given.map(joinCollectedAreas).map((shape) => ({
    geometry: isRecord(shape) && isRecord(shape.geometry) ? shape.geometry : {},
    feature: buildImportedFeature(shape, options),
  }));
  return {
    features: shapes.flatMap(({ feature }) => feature ?? []),
    leftOut: countLeftOut(shapes),
    isBroken,
  };
}

interface ReadShape {
  /** As the file has it. */
  geometry: { type?: unknown; coordinates?: unknown };
  /** None for what the map doesn't show. */
  feature?: PublicFeature;
}

function countLeftOut(shapes: readonly ReadShape[]): LeftOutShapes {
  const leftOut = { points: 0, lines: 0, unread: 0 };
  for (const { geometry, feature } of shapes) {
    // Of several areas in one some may have no usable outline.
    if (feature) leftOut.unread += countParts(geometry) - countParts(feature.geometry);
    else if (/Point$/.test(String(geometry.type))) leftOut.points += 1;
    else if (/LineString$/.test(String(geometry.type))) leftOut.lines += 1;
    else leftOut.unread += 1;
  }
  return leftOut;
}

/** Of a collection its areas are one geometry; without any, what it begins with says what it is. */
function joinCollectedAreas(feature: unknown): unknown {
  if (!isRecord(feature) || !isRecord(feature.geometry)) return feature;
  const { type, geometries } = feature.geometry;
  if (type !== 'GeometryCollection' || !Array.isArray(geometries)) return feature;
  const parts = geometries.filter(isRecord);
  const polygons = parts.flatMap(({ type, coordinates }) => {
    if (!Array.isArray(coordinates)) return [];
    if (type === 'Polygon') return [coordinates];
    return type === 'MultiPolygon' ? coordinates : [];
  });
  const [polygon] = polygons;
  if (polygons.length === 1) {
    return { ...feature, geometry: { type: 'Polygon', coordinates: polygon } };
  }
  const joined = polygons.length > 0 ? { type: 'MultiPolygon', coordinates: polygons } : parts[0];
  return { ...feature, geometry: joined };
}

const countParts = ({ type, coordinates }: ReadShape['geometry']) =>
  type === 'MultiPolygon' && Array.isArray(coordinates) ? coordinates.length : 1;

/** A GeoJSON feature for the map; none without a usable polygon. */
export function buildImportedFeature(
  feature: unknown,
  { sourceId = 'imported-vector', layerName, locateMetres }: ImportOptions = {},
): PublicFeature | undefined {
  if (!isRecord(feature) || feature.type !== 'Feature') return undefined;
  const outline = normalizePolygonGeometry(feature.geometry, locateMetres);
  if (!outline) return undefined;
  const source = findPublicSource(sourceId) ?? findPublicSource('imported-vector')!;
  const attributes = isRecord(feature.properties) ? feature.properties : {};
  return {
    id: newFeatureId('imported'),
    sourceId,
    sourceLabel: layerName || source.label,
    confidenceLevel: source.confidenceLevel,
    ...outline,
    ...splitFeatureProperties(attributes),
    areaHa: readAreaHa(attributes, outline.geometry),
    fetchedAt: new Date().toISOString(),
    isUsableAsProject: true,
    warning: source.warning,
  };
}

/** Programs write "area" in square metres as often as in hectares: the outline tells which. */
function readAreaHa(attributes: Record<string, unknown>, geometry: FeatureGeometry): number | undefined {
  const { area: stated, area_ha, qtd_area_p } = nameInLowerCase(attributes);
  const area = readStatedHectares(stated ?? area_ha ?? qtd_area_p);
  if (!area) return undefined;
  const drawnM2 = listOuterRings(geometry).reduce((sum, ring) => sum + lonLatRingArea(ring), 0);
  return area > drawnM2 / 10 ? area / 10_000 : area;
}

/** Polygons in degrees; those in metres are converted. With them the heights along the largest one's outline. */
function normalizePolygonGeometry(
  given: unknown,
  locateMetres?: LocateMetres,
): Pick<PublicFeature, 'geometry' | 'heights'> | undefined {
  if (!isRecord(given) || !Array.isArray(given.coordinates)) return undefined;
  const { type, coordinates } = given;
  if (type !== 'Polygon' && type !== 'MultiPolygon') return undefined;
  const polygons = (type === 'Polygon' ? [coordinates] : coordinates)
    .filter(isListOfRings)
    .map((rings) => ({
      rings: rings.map((ring) => normalizeRing(ring, locateMetres)),
      heights: readHeights(rings[0] ?? []),
    }))
    .filter(({ rings }) => isUsablePolygon(rings));
  const [first] = polygons;
  if (!first) return undefined;
  const geometry: FeatureGeometry =
    type === 'Polygon'
      ? { type, coordinates: first.rings }
      : { type, coordinates: polygons.map(({ rings }) => rings) };
  const main = getMainPolygonRings(geometry);
  return { geometry, heights: polygons.find(({ rings }) => rings === main)?.heights };
}

function isUsablePolygon(rings: LonLatRing[]): boolean {
  return (rings[0]?.length ?? 0) >= 3 && rings.flat(2).every(Number.isFinite);
}

/** As it stands in a file. */
type GivenPosition = unknown[];

/** False for a damaged polygon: without one of its rings or corners its area would be another. */
function isListOfRings(polygon: unknown): polygon is GivenPosition[][] {
  const isRing = (ring: unknown) => Array.isArray(ring) && ring.every(Array.isArray);
  return Array.isArray(polygon) && polygon.every(isRing);
}

function normalizeRing(given: GivenPosition[], locateMetres = locateUnnamedMetres): LonLatRing {
  // Without one of its numbers a position is nowhere, and not on the equator.
  const plane = given.map(([x, y]): LonLat => [Number(x ?? Number.NaN), Number(y ?? Number.NaN)]);
  const [first] = plane;
  const isInMetres = first !== undefined && (Math.abs(first[0]) > 180 || Math.abs(first[1]) > 90);
  return isInMetres ? plane.map(locateMetres) : plane;
}

/** The third coordinates; none when all are zero, as programs fill them in. */
function readHeights(ring: GivenPosition[]): number[] | undefined {
  const heights = ring.map(([, , z]) => (Number.isFinite(z) ? (z as number) : 0));
  return heights.some(Boolean) ? heights : undefined;
}
