/*
 * Turns the measured pieces of each year into rings in two shapes: maps from year to rings, and
 * flat lists with one entry for each ring. The caller supplies the conversion, so no geometry is
 * computed here. The lists are made from the same maps that are returned, so the two agree.
 */
import type { Piece } from '../../../core/geometry/trapezoids';
import type { LonLatRing } from '../../../core/publicFeature';
import type { MeasuredYear } from './measureYears';

/** A review's outlines year by year, for whoever draws maps of its analysis. The report does without them. */

export interface YearRing {
  year: number;
  rings: LonLatRing[];
}

type RingsByYear = Map<number, LonLatRing[]>;

export interface OutlinesByYear {
  uniqueMapFeatures: YearRing[];
  newMapFeatures: YearRing[];
  recurrentMapFeatures: YearRing[];
  clippedByYear: RingsByYear;
  uniqueByYear: RingsByYear;
  newByYear: RingsByYear;
  recurrentByYear: RingsByYear;
}

export function listOutlines(
  years: readonly MeasuredYear[],
  ringsOf: (pieces: readonly Piece[]) => LonLatRing[],
): OutlinesByYear {
  // A year that came twice in the input would keep only its last rings, as the map is keyed by
  // year.
  const byYear = (name: 'clipped' | 'unique' | 'fresh' | 'recurrent'): RingsByYear =>
    new Map(years.map((year) => [year.metrics.year, ringsOf(year[name])]));
  // Two rings of 2016 become two entries of 2016 with one ring each. A year without rings stays in
  // its map with an empty list, but has no entry here.
  const featuresOf = (rings: RingsByYear): YearRing[] =>
    [...rings].flatMap(([year, ofYear]) => ofYear.map((ring) => ({ year, rings: [ring] })));
  const uniqueByYear = byYear('unique');
  const newByYear = byYear('fresh');
  const recurrentByYear = byYear('recurrent');
  return {
    uniqueMapFeatures: featuresOf(uniqueByYear),
    newMapFeatures: featuresOf(newByYear),
    recurrentMapFeatures: featuresOf(recurrentByYear),
    clippedByYear: byYear('clipped'),
    uniqueByYear,
    newByYear,
    recurrentByYear,
  };
}
