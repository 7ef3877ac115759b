import { isFinitePosition, isRecord } from '../../../core/checks';
import type { FeatureGeometry } from '../../../core/earth/publicFeature';
import { polygonRings } from '../../../core/geometry/polygonRings';
import { beginRingAt, valueAround } from '../../../core/geometry/ring';
import { cyrb128Hex } from '../../../core/hashText';
import { isValidSurveyYear, type TemporalVector } from './surveyModel';

/**
 * The key under which the review of a property is stored. It depends on the outline alone: the same land from another
 * source has the same key, even if its ring begins at another corner or runs the other way round.
 */

/** To the metre. Adding 0 turns −0 into 0, whose texts would differ. */
const canonicalCoordinateText = (value: number) => (Number(value.toFixed(5)) + 0).toFixed(5);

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

export function canonicalStoreRing(ring: unknown): string | null {
  if (!Array.isArray(ring) || !ring.every(isFinitePosition)) return null;
  const places = ring
    .map((position) => position.slice(0, 2).map(canonicalCoordinateText).join(','))
    .filter((place, index, all) => place !== all[index - 1]);
  while (places.length > 1 && places.at(-1) === places[0]) places.pop();
  return new Set(places).size < 3 ? null : minimalRingText(places);
}

/** The older key of each perimeter whose key was made since the start, by its key of today. */
const temporalKeyAliases = new Map<string, string>();

/** Only the perimeter tells its older key: `temporalSurveyKey` notes it for whoever has just the key of today. */
export const legacyKeyOf = (key: string): string | undefined => temporalKeyAliases.get(key);

/** Null for a geometry without a usable outline. Also notes the perimeter's older key, for `legacyKeyOf`. */
export function temporalSurveyKey(geometry: FeatureGeometry | null | undefined): string | null {
  const text = canonicalGeometryKey(geometry);
  if (text === null) return null;
  const key = `t2_${cyrb128Hex(text)}`;
  const legacy = legacyTemporalSurveyKey(geometry);
  if (legacy) temporalKeyAliases.set(key, legacy);
  return key;
}

/** The key of the first versions, which still depended on the corner at which a ring begins. */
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

const ringSeparator = ';';

/** One text for a ring, whichever corner it begins at and whichever way it runs. */
export function minimalRingText(places: readonly string[]): string {
  const forward = minimalRotation(places).join(ringSeparator);
  const backward = minimalRotation(places.toReversed()).join(ringSeparator);
  if (forward < backward) return forward;
  return backward;
}

/** The ring, begun at the corner that gives the first text in alphabetical order. */
function minimalRotation(places: readonly string[]): string[] {
  const count = places.length;
  let start = 0;
  for (let other = 1; other < count; other++) {
    let step = 0;
    while (step < count && valueAround(places, start + step) === valueAround(places, other + step)) step++;
    if (step < count && valueAround(places, other + step) < valueAround(places, start + step)) start = other;
  }
  return beginRingAt(places, start);
}

/** A text that is equal for two polygons of the same year, class and shape. */
export function vectorDedupKey({
  year,
  classe,
  rings,
}: Pick<TemporalVector, 'year' | 'classe' | 'rings'>): string | null {
  if (!isValidSurveyYear(year) || !Array.isArray(rings)) return null;
  const keys = rings.flatMap((ring) => canonicalRingKey(ring) ?? []);
  return keys.length === 0 ? null : [year, classe, ...keys.sort()].join('|');
}

/** To the centimetre, unlike the key of a whole property: neighbouring polygons can be small. */
export function canonicalRingKey(ring: readonly (readonly number[])[]): string | null {
  const places = ring
    .filter(isFinitePosition)
    .map((position) => `${position[0].toFixed(7)},${position[1].toFixed(7)}`);
  if (places.length > 1 && places.at(-1) === places[0]) places.pop();
  return places.length < 3 ? null : minimalRingText(places);
}
