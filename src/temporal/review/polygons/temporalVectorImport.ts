import { isRecord } from '../../../core/checks';
import type { LonLatRing } from '../../../core/earth/publicFeature';
import {
  childText,
  elementsNamed,
  parseKml,
  readKmlCoordinateTuples,
  readKmlData,
} from '../../../core/files/kmlShapes';
import { geometryAreaM2, squareMetresToHectares } from '../../../core/geometry/trapezoids';
import { groupBy } from '../../../core/lists';
import type { LonLat } from '../../../core/records';
import { leastPolygonM2 } from '../record/surveyAreas';
import type { TemporalVector } from '../record/surveyModel';
import {
  describeFeature,
  type FeatureDescription,
  type ImportDefaults,
  listValues,
  nameKeys,
} from './importedAttributes';

/** Reads polygons that were drawn in another program, with year and class from their attributes or names. */

export const vectorImportMessages = {
  'projected-coordinates':
    'Coordenadas projetadas detectadas. Reprojete/exporte para WGS 84 (EPSG:4326), em longitude/latitude; EPSG:3857 e UTM não podem ser importados diretamente.',
  'invalid-coordinates': 'Há polígonos com coordenadas inválidas ou degeneradas; eles não foram importados.',
  'unsupported-geometry': 'Há feições que não são Polygon/MultiPolygon; elas não foram importadas.',
  'kmz-not-supported':
    'Arquivos KMZ ainda não são suportados. No Google Earth ou QGIS, salve como KML antes de importar.',
  'invalid-format': 'O arquivo não é um GeoJSON ou KML válido.',
} as const satisfies Record<ImportFailure, string>;

export interface TemporalVectorImportIssue {
  code: ImportFailure;
  message: string;
  count: number;
}

export interface TemporalVectorImportResult {
  vectors: TemporalVector[];
  /** How many features and polygons were left out. */
  skipped: number;
  /** In the order in which they occurred. */
  issues: TemporalVectorImportIssue[];
  /** The ids of the polygons whose file has no year, or no class, and which got the default one. */
  assumed?: Record<'year' | 'classe', readonly string[]>;
}

/** Never throws: anything wrong with the file is in the list of issues. */
export function importTemporalVectors(
  text: string,
  fileName: string,
  defaults: ImportDefaults,
): TemporalVectorImportResult {
  if (/\.kmz$/i.test(fileName)) return refuseFile('kmz-not-supported');
  const isKml = /\.kml$/i.test(fileName) || /<(?:[\w.-]+:)?kml[\s>]/i.test(text.slice(0, 2000));
  // The name may be wrong: a file that can't be read as one kind is read as the other.
  const findings = isKml
    ? (readKmlVectors(text, defaults) ?? readGeoJsonVectors(text, defaults))
    : (readGeoJsonVectors(text, defaults) ?? readKmlVectors(text, defaults));
  return findings ? buildResult(findings) : refuseFile('invalid-format');
}

const refuseFile = (code: ImportFailure) => buildResult([{ kind: 'failure', code, isSkipped: false }]);

function buildResult(findings: readonly Finding[]): TemporalVectorImportResult {
  const found = findings.filter((finding) => finding.kind === 'vector');
  const failures = findings.filter((finding) => finding.kind === 'failure');
  const listWithout = (field: 'year' | 'classe') =>
    found.filter(({ hasOwn }) => !hasOwn[field]).map(({ vector }) => vector.id);
  const assumed = { year: listWithout('year'), classe: listWithout('classe') };
  return {
    vectors: found.map(({ vector }) => vector),
    skipped: failures.filter(({ isSkipped }) => isSkipped).length,
    issues: [...groupBy(failures, ({ code }) => code)].map(([code, { length }]) => ({
      code,
      message: vectorImportMessages[code],
      count: length,
    })),
    ...(assumed.year.length + assumed.classe.length > 0 && { assumed }),
  };
}

/** Undefined for a text that is no GeoJSON. */
export function readGeoJsonVectors(text: string, defaults: ImportDefaults): Finding[] | undefined {
  let content: unknown;
  try {
    content = JSON.parse(text.replace(/^\uFEFF/, ''));
  } catch {
    return undefined;
  }
  const types = ['FeatureCollection', 'Feature', 'Polygon', 'MultiPolygon'];
  if (!isRecord(content) || !types.includes(content.type as string)) return undefined;
  const features: unknown[] = Array.isArray(content.features)
    ? content.features
    : [content.type === 'Feature' ? content : { geometry: content }];
  const crs = isRecord(content.crs) && isRecord(content.crs.properties) && content.crs.properties.name;
  if (typeof crs === 'string' && crs && !isGeographicCrs(crs)) {
    return Array.from({ length: Math.max(1, features.length) }, () => skip('projected-coordinates'));
  }
  return features.flatMap((feature) => readGeoJsonFeature(feature, defaults));
}

/** Whether a coordinate system is in degrees: WGS 84, or SIRGAS 2000, which is the same for this purpose. */
function isGeographicCrs(name: string): boolean {
  return /4326|crs84|wgs84|4674/.test(name.replace(/\s/g, '').toLowerCase());
}

function readGeoJsonFeature(feature: unknown, defaults: ImportDefaults): Finding[] {
  const { geometry, properties } = isRecord(feature) ? feature : {};
  const { type, coordinates } = isRecord(geometry) ? geometry : {};
  const polygons = type === 'Polygon' ? [coordinates] : type === 'MultiPolygon' ? coordinates : undefined;
  if (!Array.isArray(polygons)) return [skip('unsupported-geometry')];
  if (polygons.length === 0) return [skip('invalid-coordinates')];
  const attributes = Object.entries(isRecord(properties) ? properties : {});
  const [name] = listValues(attributes, nameKeys);
  const description = describeFeature(attributes, name, defaults);
  return polygons.map((polygon) => buildVector(Array.isArray(polygon) ? polygon : [], description));
}

/** Undefined for a text that is no KML. */
export function readKmlVectors(text: string, defaults: ImportDefaults): Finding[] | undefined {
  const document = parseKml(text.replace(/^\uFEFF/, ''));
  if (!document || elementsNamed(document, 'kml').length === 0) return undefined;
  return elementsNamed(document, 'Placemark').flatMap((placemark) => {
    const polygons = elementsNamed(placemark, 'Polygon');
    if (polygons.length === 0) return [skip('unsupported-geometry')];
    const attributes = Object.entries(readKmlData(placemark));
    const name = childText(placemark, 'name') || undefined;
    const folders = listHolders(placemark, name ? ['Folder'] : ['Folder', 'Document']);
    const description = describeFeature(attributes, name, defaults, folders);
    const label = name ?? folders[0];
    return polygons.map((polygon) => buildVector(readKmlPolygon(polygon), { ...description, label }));
  });
}

/** The names of the folders around a placemark, the nearest first. */
function listHolders(placemark: Element, kinds: readonly string[]): string[] {
  const names: string[] = [];
  for (let element = placemark.parentElement; element; element = element.parentElement) {
    const name = kinds.includes(element.localName) && childText(element, 'name');
    if (name) names.push(name);
  }
  return names;
}

/** The rings as in a GeoJSON polygon; undefined in place of a ring that can't be read. */
function readKmlPolygon(polygon: Element): unknown[] {
  const rings = (boundary: string) =>
    elementsNamed(polygon, boundary).flatMap((element) => {
      const texts = elementsNamed(element, 'coordinates').map(({ textContent }) => textContent);
      // Some programs write all holes into one boundary.
      return (texts.length > 0 ? texts : [null]).map(readKmlRing);
    });
  return [rings('outerBoundaryIs')[0], ...rings('innerBoundaryIs')];
}

function readKmlRing(text: string | null): number[][] | undefined {
  const positions = readKmlCoordinateTuples(text);
  const toNumber = (value: string | undefined) => (value?.trim() ? Number(value) : Number.NaN);
  return positions.length === 0 ? undefined : positions.map(({ lon, lat }) => [toNumber(lon), toNumber(lat)]);
}

/** Why something in a file is no polygon of the review. */
export type ImportFailure =
  | 'projected-coordinates'
  | 'invalid-coordinates'
  | 'unsupported-geometry'
  | 'kmz-not-supported'
  | 'invalid-format';

/** A polygon that was read, with what its file says of it. */
interface FoundVector {
  kind: 'vector';
  vector: TemporalVector;
  hasOwn: FeatureDescription['hasOwn'];
}

interface FoundFailure {
  kind: 'failure';
  code: ImportFailure;
  /** A feature or a polygon was left out; else the whole file couldn't be read. */
  isSkipped: boolean;
}

export type Finding = FoundVector | FoundFailure;

export const skip = (code: ImportFailure): Finding => ({ kind: 'failure', code, isSkipped: true });

let importedCount = 0;

/** The polygon as a part of the survey. Its rings are checked, since they come from outside. */
export function buildVector(
  polygon: readonly unknown[],
  { year, classe, label, hasOwn }: FeatureDescription,
): Finding {
  const rings = parsePolygonRings(polygon);
  if (typeof rings === 'string') return skip(rings);
  const areaM2 = geometryAreaM2({ type: 'Polygon', coordinates: rings });
  if (!(areaM2 >= leastPolygonM2)) return skip('invalid-coordinates');
  importedCount += 1;
  const vector: TemporalVector = {
    id: `imp-${Date.now().toString(36)}-${importedCount}`,
    year,
    classe,
    rings,
    source: 'importado',
    ...(label && { label }),
    areaHa: squareMetresToHectares(areaM2),
    createdAt: new Date().toISOString(),
  };
  return { kind: 'vector', vector, hasOwn };
}

type RingFailure = Extract<ImportFailure, 'projected-coordinates' | 'invalid-coordinates'>;

export function parsePolygonRings(polygon: readonly unknown[]): LonLatRing[] | RingFailure {
  const rings: LonLatRing[] = [];
  for (const given of polygon) {
    const ring = parseGeoJsonRing(given);
    if (typeof ring === 'string') return ring;
    rings.push(ring);
  }
  return rings;
}

function parseGeoJsonRing(given: unknown): LonLatRing | RingFailure {
  if (!Array.isArray(given)) return 'invalid-coordinates';
  const ring: LonLatRing = [];
  for (const position of given) {
    const [lon, lat] = Array.isArray(position) ? position : [];
    if (!Number.isFinite(lon) || !Number.isFinite(lat)) return 'invalid-coordinates';
    if (Math.abs(lon) > 180 || Math.abs(lat) > 90) return 'projected-coordinates';
    const last = ring.at(-1);
    if (lon !== last?.[0] || lat !== last?.[1]) ring.push([lon, lat]);
  }
  const [first] = ring;
  if (!first || new Set(ring.map(String)).size < 3) return 'invalid-coordinates';
  const isClosed = String(first) === String(ring.at(-1));
  return isClosed ? ring : [...ring, [...first] as LonLat];
}
