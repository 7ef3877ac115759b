import { isRecord } from '../../core/checks';
import { listOuterRings, lonLatRingArea } from '../../core/earth/featureGeometry';
import type { FeatureGeometry, PublicFeature } from '../../core/earth/publicFeature';
import { squareMetresPerHectare } from '../../core/format/format';
import { type Attributes, nameInLowerCase, readStatedHectares } from '../attributes';
import { findPublicSource } from '../governmentMaps/publicSources';
import { splitFeatureProperties } from '../personalData';
import { type LocateMetres, placeInSystem, readImportedOutline } from './importedOutline';
import { newFeatureId } from './surveyFeature';

interface ImportOptions {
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
  const baseName = fileName.replace(/\.[^.]+$/, '').replace(/[_-]/g, ' ');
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

/** The areas of a collection as one geometry; without any, its first part says what it is. */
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
  if (polygons.length === 0) return { ...feature, geometry: parts[0] };
  const [polygon, ...others] = polygons;
  const geometry =
    others.length === 0
      ? { type: 'Polygon', coordinates: polygon }
      : { type: 'MultiPolygon', coordinates: polygons };
  return { ...feature, geometry };
}

const countParts = ({ type, coordinates }: ReadShape['geometry']) =>
  type === 'MultiPolygon' && Array.isArray(coordinates) ? coordinates.length : 1;

/** A GeoJSON feature for the map; none without a usable polygon. */
export function buildImportedFeature(
  feature: unknown,
  { layerName, locateMetres }: ImportOptions = {},
): PublicFeature | undefined {
  if (!isRecord(feature) || feature.type !== 'Feature') return undefined;
  const outline = readImportedOutline(feature.geometry, locateMetres);
  if (!outline) return undefined;
  const source = findPublicSource('imported-vector')!;
  const attributes = isRecord(feature.properties) ? feature.properties : {};
  return {
    id: newFeatureId('imported'),
    sourceId: source.id,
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
function readAreaHa(attributes: Attributes, geometry: FeatureGeometry): number | undefined {
  const { area: stated, area_ha, qtd_area_p } = nameInLowerCase(attributes);
  const area = readStatedHectares(stated ?? area_ha ?? qtd_area_p);
  if (!area) return undefined;
  const drawnM2 = listOuterRings(geometry).reduce((sum, ring) => sum + lonLatRingArea(ring), 0);
  // Stated in hectares it is about a ten-thousandth of the drawn square metres.
  const isInSquareMetres = area > drawnM2 / 10;
  return isInSquareMetres ? area / squareMetresPerHectare : area;
}

/** What a text holds, as it stands there: nothing is checked yet. */
interface GeoJsonContent {
  features: unknown[];
  layerName?: string;
  /** None when the file doesn't name its system. */
  locateMetres?: LocateMetres;
  /** The file ends in the middle, or is damaged. */
  isBroken: boolean;
}

/** Degrees in SAD 69, Córrego Alegre, Aratu and Chuá lie tens of metres beside those of the map. */
const shiftedDegrees = [4618, 4291, 5527, 4225, 5524, 4208, 4224];

export function extractGeoJsonFeatures(text: string): GeoJsonContent {
  const content = parseLenientJson(text);
  const isBroken = content === undefined && /^\uFEFF?\s*\{|=\s*\{/.test(text);
  if (!isRecord(content)) return { features: [], isBroken };
  const layerName = [content.name, content.label].find(
    (name): name is string => typeof name === 'string' && name !== '',
  );
  const epsgCode = readEpsgCode(content.crs);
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

/** Behind "EPSG" the version of the list can stand before the code: "EPSG:8.9:31982", "EPSG/0/31982". */
const readEpsgCode = (crs: unknown) => Number(/EPSG.*?(\d{4,})/i.exec(JSON.stringify(crs ?? ''))?.[1]);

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
