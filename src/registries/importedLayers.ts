import { nameEpsgSystem, readCoordinateSystem, surveyToLatLon } from '../core/coordinateSystem';
import { getMainPolygonRings, listOuterRings, lonLatRingArea } from '../core/featureGeometry';
import { closeRing } from '../core/geometry/ring';
import { isRecord } from '../core/isRecord';
import type {
  FeatureGeometry,
  LonLat,
  LonLatRing,
  OutlinedSurvey,
  PublicFeature,
} from '../core/publicFeature';
import type { SurveyPoint } from '../core/records';
import { splitFeatureProperties } from './personalData';
import { findPublicSource } from './publicSources';
import { readStatedHectares } from './statedArea';

interface ImportOptions {
  sourceId?: string;
  layerName?: string;
  /** The place of a position in metres; not a number when its system is none that the map knows. */
  locateMetres?: (position: LonLat) => LonLat;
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
  const leftOut = { points: 0, lines: 0, unread: 0 };
  const features = given.map(joinCollectedAreas).flatMap((one) => {
    const feature = buildImportedFeature(one, options);
    const geometry = isRecord(one) && isRecord(one.geometry) ? one.geometry : {};
    if (feature) leftOut.unread += countParts(geometry) - countParts(feature.geometry);
    else if (/Point$/.test(String(geometry.type))) leftOut.points += 1;
    else if (/LineString$/.test(String(geometry.type))) leftOut.lines += 1;
    else leftOut.unread += 1;
    return feature ?? [];
  });
  return { features, leftOut, isBroken };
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

const countParts = ({ type, coordinates }: { type?: unknown; coordinates?: unknown }) =>
  type === 'MultiPolygon' && Array.isArray(coordinates) ? coordinates.length : 1;

function extractGeoJsonFeatures(text: string): { features: unknown[]; isBroken: boolean } & ImportOptions {
  const content = parseLenientJson(text);
  const isBroken = content === undefined && /^\uFEFF?\s*\{|=\s*\{/.test(text);
  if (!isRecord(content)) return { features: [], isBroken };
  const layerName = [content.name, content.label].find(
    (name): name is string => typeof name === 'string' && name !== '',
  );
  const epsgCode = Number(/EPSG:+(\d+)/i.exec(JSON.stringify(content.crs ?? ''))?.[1]);
  if (shiftedDegrees.includes(epsgCode)) return { features: [], isBroken };
  const locateMetres = epsgCode ? placeInSystem(epsgCode) : undefined;
  if (content.type === 'FeatureCollection' && Array.isArray(content.features)) {
    return { features: content.features, layerName, locateMetres, isBroken };
  }
  const asFeature = (geometry: unknown) => ({ type: 'Feature', geometry });
  // Without attributes some programs write the areas of a layer so.
  const { geometries } = content;
  const features = Array.isArray(geometries)
    ? geometries.map(asFeature)
    : [Array.isArray(content.coordinates) ? asFeature(content) : content];
  return { features, layerName, locateMetres, isBroken };
}

function placeInSystem(epsgCode: number): (position: LonLat) => LonLat {
  const systemName = nameEpsgSystem(epsgCode);
  if (!systemName) return webMapCodes.includes(epsgCode) ? webMercatorToLonLat : () => nowhere;
  const system = readCoordinateSystem(systemName);
  return ([e, n]) => {
    const { lat, lon } = surveyToLatLon({ e, n }, system);
    return [lon, lat];
  };
}

/** The plane of web maps has had several codes. */
const webMapCodes = [3857, 3785, 900913, 102100, 102113];

const nowhere: LonLat = [Number.NaN, Number.NaN];

/** Degrees in SAD 69, Córrego Alegre, Aratu and Chuá lie tens of metres beside those of the map. */
const shiftedDegrees = [4618, 4291, 5527, 4225, 5524, 4208, 4224];

/** JSON, or the first object that a script assigns to a variable. The script never runs. */
function parseLenientJson(text: string): unknown {
  const trimmed = text.replace(/^\uFEFF/, '').trim();
  const whole = parseJson(trimmed);
  if (whole !== undefined) return whole;
  const assignment = /=\s*\{/.exec(trimmed);
  if (!assignment) return undefined;
  const start = assignment.index + assignment[0].length - 1;
  const end = findClosingBrace(trimmed, start);
  return end === undefined ? undefined : parseJson(trimmed.slice(start, end + 1));
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

function findClosingBrace(text: string, start: number): number | undefined {
  let depth = 0;
  let isInString = false;
  for (let index = start; index < text.length; index++) {
    const character = text[index];
    if (isInString && character === '\\') index += 1;
    else if (character === '"') isInString = !isInString;
    else if (isInString) continue;
    else if (character === '{') depth += 1;
    else if (character === '}' && --depth === 0) return index;
  }
  return undefined;
}

/** A GeoJSON feature for the map; none without a usable polygon. */
export function buildImportedFeature(
  feature: unknown,
  { sourceId = 'imported-vector', layerName, locateMetres }: ImportOptions = {},
): PublicFeature | undefined {
  if (!isRecord(feature) || feature.type !== 'Feature') return undefined;
  const geometry = normalizePolygonGeometry(feature.geometry, locateMetres);
  if (!geometry) return undefined;
  const source = findPublicSource(sourceId) ?? findPublicSource('imported-vector')!;
  const attributes = isRecord(feature.properties) ? feature.properties : {};
  return {
    id: newFeatureId('imported'),
    sourceId,
    sourceLabel: layerName || source.label,
    confidenceLevel: source.confidenceLevel,
    geometry,
    ...splitFeatureProperties(attributes),
    areaHa: readAreaHa(attributes, geometry),
    heights: ringHeights.get(getMainPolygonRings(geometry)?.[0] ?? []),
    fetchedAt: new Date().toISOString(),
    isUsableAsProject: true,
    warning: source.warning,
  };
}

/** Programs write "area" in square metres as often as in hectares: the outline tells which. */
function readAreaHa(attributes: Record<string, unknown>, geometry: FeatureGeometry): number | undefined {
  const area = readStatedHectares(attributes.area ?? attributes.area_ha ?? attributes.qtd_area_p);
  if (!area) return undefined;
  const drawnM2 = listOuterRings(geometry).reduce((sum, ring) => sum + lonLatRingArea(ring), 0);
  return area > drawnM2 / 10 ? area / 10_000 : area;
}

function newFeatureId(prefix: string): string {
  return `${prefix}_${Date.now()}_${Math.random().toString(36).slice(2, 7)}`;
}

/** Polygons in degrees; those in metres are converted. */
function normalizePolygonGeometry(
  geometry: unknown,
  locateMetres?: ImportOptions['locateMetres'],
): FeatureGeometry | undefined {
  if (!isRecord(geometry) || !Array.isArray(geometry.coordinates)) return undefined;
  const normalize = (ring: unknown) => normalizeRing(ring, locateMetres);
  if (geometry.type === 'Polygon') {
    const coordinates = geometry.coordinates.map(normalize);
    return isUsablePolygon(coordinates) ? { type: 'Polygon', coordinates } : undefined;
  }
  if (geometry.type !== 'MultiPolygon') return undefined;
  const coordinates = geometry.coordinates
    .map((polygon: unknown[]) => polygon.map(normalize))
    .filter(isUsablePolygon);
  return coordinates.length > 0 ? { type: 'MultiPolygon', coordinates } : undefined;
}

function isUsablePolygon(rings: LonLatRing[]): boolean {
  return (rings[0]?.length ?? 0) >= 3 && rings.flat(2).every(Number.isFinite);
}

/** The third coordinates of rings that have any. */
const ringHeights = new WeakMap<LonLatRing, number[]>();

function normalizeRing(value: unknown, locateMetres = locateUnnamedMetres): LonLatRing {
  const given = value as unknown[][];
  const plane = given.map(([x, y]): LonLat => [Number(x ?? 0), Number(y ?? 0)]);
  const [first] = plane;
  const isInMetres = first !== undefined && (Math.abs(first[0]) > 180 || Math.abs(first[1]) > 90);
  const ring = isInMetres ? plane.map(locateMetres) : plane;
  const heights = given.map(([, , z]) => (Number.isFinite(z) ? (z as number) : 0));
  if (heights.some(Boolean)) ringHeights.set(ring, heights);
  return ring;
}

/** In the metres of web maps Brazil lies west of zero; UTM and the polyconic projection count eastwards. */
const locateUnnamedMetres = (position: LonLat) => (position[0] > 0 ? nowhere : webMercatorToLonLat(position));

const earthRadiusM = 6378137;

function webMercatorToLonLat([x, y]: LonLat): LonLat {
  const degrees = 180 / Math.PI;
  return [(x / earthRadiusM) * degrees, (2 * Math.atan(Math.exp(y / earthRadiusM)) - Math.PI / 2) * degrees];
}

/** The boundary of a survey, for checking over the imagery; none when it has no place in the world. */
export function buildSurveyFeature(
  survey: OutlinedSurvey,
  coordinateSystem: string,
  label: string,
): PublicFeature | undefined {
  const { points } = survey;
  if (points.length < 3) return undefined;
  const system = readCoordinateSystem(coordinateSystem);
  const isInDegrees = ({ e, n }: SurveyPoint) => Math.abs(e) <= 180 && Math.abs(n) <= 90;
  const outline = points.map((point): LonLat => {
    const { e, n } = point;
    if (isInDegrees(point)) return [e, n];
    const { lat, lon } = surveyToLatLon({ e, n }, system);
    return [lon, lat];
  });
  const ring = closeRing(outline);
  if (!ring.every(([lon, lat]) => Math.abs(lon) <= 180 && Math.abs(lat) <= 90)) return undefined;
  const properties = { arquivo: label, vertices: points.map(({ name }) => name) };
  return {
    id: newFeatureId('survey'),
    sourceId: 'imported-survey',
    sourceLabel: label.replace(/\.[^.]+$/, '') || 'Levantamento importado',
    confidenceLevel: 'user',
    geometry: { type: 'Polygon', coordinates: [ring] },
    properties,
    sanitizedProperties: properties,
    isUsableAsProject: true,
    zone: points.some(isInDegrees) ? undefined : system.zone,
    survey,
    warning:
      'Geometria importada para conferência visual sobre o satélite. Confira antes de usar em documentos técnicos.',
  };
}
