import { polygonRings } from '../../core/geometry/pieces';
import { cyrb128Hex } from '../../core/hashText';
import { isRecord } from '../../core/isRecord';
import type { FeatureGeometry } from '../../core/publicFeature';
import { isValidSurveyYear, type TemporalVector } from './surveyModel';

/**
 * A perimeter is known by its outline alone: the same land from another registry, begun at another corner or drawn
 * the other way round, has the same survey.
 */

const ringSeparator = ';';

/** Of all ways to begin a closed ring the first in text order. Texts of one number of decimals are prefix-free. */
function minimalRotation(places: readonly string[]): string[] {
  const count = places.length;
  let start = 0;
  for (let other = 1; other < count; other++) {
    let step = 0;
    while (step < count && places[(start + step) % count] === places[(other + step) % count]) step++;
    if (step < count && places[(other + step) % count]! < places[(start + step) % count]!) start = other;
  }
  return [...places.slice(start), ...places.slice(0, start)];
}

function minimalRingText(places: readonly string[]): string {
  const ways = [places, places.toReversed()].map((way) => minimalRotation(way).join(ringSeparator));
  return ways.sort()[0]!;
}

const isFinitePosition = (position: unknown): position is [number, number] =>
  Array.isArray(position) && Number.isFinite(position[0]) && Number.isFinite(position[1]);

/** Adding 0 turns a negative zero into none. */
const canonicalCoordinateText = (value: number) => (Number(value.toFixed(5)) + 0).toFixed(5);

export function canonicalStoreRing(ring: unknown): string | null {
  if (!Array.isArray(ring) || !ring.every(isFinitePosition)) return null;
  const places = ring
    .map((position) => position.slice(0, 2).map(canonicalCoordinateText).join(','))
    .filter((place, index, all) => place !== all[index - 1]);
  while (places.length > 1 && places.at(-1) === places[0]) places.pop();
  return new Set(places).size < 3 ? null : minimalRingText(places);
}

export function canonicalGeometryKey(geometry: unknown): string | null {
  if (!isRecord(geometry) || !Array.isArray(geometry.coordinates)) return null;
  const { type, coordinates } = geometry;
  const polygons = type === 'Polygon' ? [coordinates] : type === 'MultiPolygon' ? coordinates : [];
  const texts = polygons.map((polygon: unknown) => {
    if (!Array.isArray(polygon) || polygon.length === 0) return null;
    const rings = polygon.map(canonicalStoreRing);
    return rings.includes(null) ? null : `[${rings.sort().join('|')}]`;
  });
  return texts.length === 0 || texts.includes(null) ? null : texts.sort().join('||');
}

/** As the first versions knew a perimeter: it changes with the corner that a ring begins at. */
export function legacyTemporalSurveyKey(geometry: FeatureGeometry | null | undefined): string | null {
  let hash = 0;
  let count = 0;
  for (const position of polygonRings(geometry).flat()) {
    if (!isFinitePosition(position)) continue;
    count += 1;
    const text = `${position[0].toFixed(5)},${position[1].toFixed(5)};`;
    for (let index = 0; index < text.length; index++)
      hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0;
  }
  return count > 0 ? `t${Math.abs(hash).toString(36)}` : null;
}

/** Under which key an older version may have stored the survey of a perimeter met in this run. */
const legacyKeys = new Map<string, string>();

export const legacyKeyOf = (key: string): string | undefined => legacyKeys.get(key);

/** None for a geometry that encloses nothing. */
export function temporalSurveyKey(geometry: FeatureGeometry | null | undefined): string | null {
  const text = canonicalGeometryKey(geometry);
  if (text === null) return null;
  const key = `t2_${cyrb128Hex(text)}`;
  const legacy = legacyTemporalSurveyKey(geometry);
  if (legacy) legacyKeys.set(key, legacy);
  return key;
}

export function canonicalRingKey(ring: readonly (readonly number[])[]): string | null {
  const places = ring
    .filter(isFinitePosition)
    .map((position) => `${position[0].toFixed(7)},${position[1].toFixed(7)}`);
  if (places.length > 1 && places.at(-1) === places[0]) places.pop();
  return places.length < 3 ? null : minimalRingText(places);
}

/** Equal for two polygons of the same year, class and shape. */
export function vectorDedupKey({
  year,
  classe,
  rings,
}: Pick<TemporalVector, 'year' | 'classe' | 'rings'>): string | null {
  if (!isValidSurveyYear(year) || !Array.isArray(rings)) return null;
  const keys = rings.flatMap((ring) => canonicalRingKey(ring) ?? []);
  return keys.length === 0 ? null : [year, classe, ...keys.sort()].join('|');
}
