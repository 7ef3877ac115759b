import { isFinitePosition } from '../../core/isFinitePosition';
import { minimalRingText } from './minimalRingText';
import type { TemporalVector } from './surveyModel';
import { isValidSurveyYear } from './surveyYears';

/** To the centimetre, unlike the key of a whole property: neighbouring polygons can be small. */
export function canonicalRingKey(ring: readonly (readonly number[])[]): string | null {
  const places = ring
    .filter(isFinitePosition)
    .map((position) => `${position[0].toFixed(7)},${position[1].toFixed(7)}`);
  if (places.length > 1 && places.at(-1) === places[0]) places.pop();
  return places.length < 3 ? null : minimalRingText(places);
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
