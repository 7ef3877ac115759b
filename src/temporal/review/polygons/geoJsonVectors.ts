/*
 * Turns GeoJSON text into findings, each either a polygon with its year, class and label or a skip
 * with its reason. The text is parsed and its coordinate system checked once for the whole file;
 * then each feature is read on its own, so a bad one doesn't stop the others.
 */
import { isRecord } from '../../../core/isRecord';
import { describeFeature, type ImportDefaults, listValues, nameKeys } from './importedAttributes';
import { buildVector, type Finding, skip } from './vectorFindings';

/** Whether a coordinate system is in degrees: WGS 84, or SIRGAS 2000, which is the same for this purpose. */
function isGeographicCrs(name: string): boolean {
  // Spaces and case are dropped first, so "WGS 84" matches as "wgs84".
  return /4326|crs84|wgs84|4674/.test(name.replace(/\s/g, '').toLowerCase());
}

/** Undefined for a text that is no GeoJSON. */
export function readGeoJsonVectors(text: string, defaults: ImportDefaults): Finding[] | undefined {
  let content: unknown;
  try {
    // JSON.parse throws on a leading byte order mark, so it is removed.
    content = JSON.parse(text.replace(/^\uFEFF/, ''));
  } catch {
    return undefined;
  }
  const types = ['FeatureCollection', 'Feature', 'Polygon', 'MultiPolygon'];
  if (!isRecord(content) || !types.includes(content.type as string)) return undefined;
  // A single feature or a bare geometry is wrapped into a list of one, so that one path reads
  // every form.
  const features: unknown[] = Array.isArray(content.features)
    ? content.features
    : [content.type === 'Feature' ? content : { geometry: content }];
  const crs = isRecord(content.crs) && isRecord(content.crs.properties) && content.crs.properties.name;
  // A file that names no coordinate system passes as being in degrees.
  if (typeof crs === 'string' && crs && !isGeographicCrs(crs)) {
    // At least one skip is returned, so even an empty collection gives the reason.
    return Array.from({ length: Math.max(1, features.length) }, () => skip('projected-coordinates'));
  }
  return features.flatMap((feature) => readGeoJsonFeature(feature, defaults));
}

function readGeoJsonFeature(feature: unknown, defaults: ImportDefaults): Finding[] {
  // Anything that isn't an object becomes an empty one and ends as unsupported geometry instead of
  // throwing.
  const { geometry, properties } = isRecord(feature) ? feature : {};
  const { type, coordinates } = isRecord(geometry) ? geometry : {};
  // A Polygon is wrapped to look like a MultiPolygon with one member.
  const polygons = type === 'Polygon' ? [coordinates] : type === 'MultiPolygon' ? coordinates : undefined;
  if (!Array.isArray(polygons)) return [skip('unsupported-geometry')];
  if (polygons.length === 0) return [skip('invalid-coordinates')];
  const attributes = Object.entries(isRecord(properties) ? properties : {});
  // The first filled name in the order of the feature's attributes counts, not in the order of the
  // keys.
  const [name] = listValues(attributes, nameKeys);
  const description = describeFeature(attributes, name, defaults);
  // The parts of a MultiPolygon become separate findings that share one description.
  return polygons.map((polygon) => buildVector(Array.isArray(polygon) ? polygon : [], description));
}
