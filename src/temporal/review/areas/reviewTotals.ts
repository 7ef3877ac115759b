/*
 * Adds the yearly measurements up to one record of totals, with the rows derived from them. Gross,
 * new and recurrent areas are sums of yearly figures, whereas unique ground is measured on the
 * joined pieces, since a sum would count ground that several years share more than once. The
 * totals of a class take their summed areas from the yearly rows but their count from the kept
 * polygons, so both inputs have to come from the same set of polygons.
 */
import { makeDisjoint } from '../../../core/geometry/pieces';
import { groupBy } from '../../../core/lists';
import { prodesYearColor } from '../../../core/prodesYears';
import {
  accumulateYears,
  type CumulativeRow,
  describeSeries,
  exceedsProperty,
  percentOf,
  type SeriesSpan,
  type YearAreaRow,
} from '../../reportParts/areaRows';
import { temporalClassColors, temporalClassLabels } from '../record/surveyModel';
import {
  type AreaShares,
  type ClassMetrics,
  hectaresOf,
  joinGround,
  type KeptVector,
  type MeasuredYear,
  type TemporalYearMetrics,
} from './measureYears';

/** The figures of all reviewed years together, and the rows of which charts and tables are made. */

interface TemporalClassTotal extends ClassMetrics {
  /** The gross area, under the name that rows of charts have. */
  areaHa: number;
}

interface TemporalCumulativeRow extends CumulativeRow, Omit<AreaShares, 'grossAreaHa'> {
  /**
   * The inherited cumulative fields follow the gross area, these two the new area.
   */
  cumulativeUniqueHa: number;
  cumulativeUniquePct: number;
}

export interface ReviewTotals extends SeriesSpan {
  propertyAreaHa: number;
  /** The sum of all polygons, however they overlap. */
  grossObservationAreaHa: number;
  uniqueAffectedHa: number;
  newAffectedHa: number;
  recurrentAffectedHa: number;
  /** The gross area in percent of the property; more than 100 when polygons overlap. */
  observationAreaEquivalentPct: number;
  /**
   * Capped at 100, unlike the gross percentage: 100.02 becomes 100.
   */
  uniqueAffectedPct: number;
  /**
   * Judged by the gross area, so overlapping polygons can set it while part of the property is
   * untouched.
   */
  sumExceedsProperty: boolean;
  /**
   * Years with a gross area above zero. A measured year with none still has its row in the lists
   * of years.
   */
  yearsWithIntervention: number;
  years: YearAreaRow[];
  temporalYears: TemporalYearMetrics[];
  classes: TemporalClassTotal[];
  cumulative: TemporalCumulativeRow[];
}

export function addUpReview(
  measured: readonly MeasuredYear[],
  kept: readonly KeptVector[],
  propertyAreaHa: number,
): ReviewTotals {
  const temporalYears = measured.map(({ metrics }) => metrics);
  const years = temporalYears.map((year) => describeYear(year, propertyAreaHa));
  const grossHa = sumOf(temporalYears, 'grossAreaHa');
  const uniqueAffectedHa = hectaresOf(joinGround(measured));
  return {
    propertyAreaHa,
    grossObservationAreaHa: grossHa,
    uniqueAffectedHa,
    newAffectedHa: sumOf(temporalYears, 'newAreaHa'),
    recurrentAffectedHa: sumOf(temporalYears, 'recurrentAreaHa'),
    observationAreaEquivalentPct: percentOf(grossHa, propertyAreaHa),
    uniqueAffectedPct: Math.min(100, percentOf(uniqueAffectedHa, propertyAreaHa)),
    sumExceedsProperty: exceedsProperty(grossHa, propertyAreaHa),
    ...describeSeries(years),
    yearsWithIntervention: years.filter(({ areaHa }) => areaHa > 0).length,
    years,
    temporalYears,
    classes: totalClasses(kept, temporalYears, uniqueAffectedHa),
    cumulative: accumulate(temporalYears, propertyAreaHa),
  };
}

/**
 * Serves the rows of years and of classes alike, as both hold the same shares. No rows give 0.
 */
const sumOf = (rows: readonly AreaShares[], name: keyof AreaShares) =>
  rows.reduce((sum, row) => sum + row[name], 0);

/**
 * The labels are sorted in the new array that map returns, so the classes in the metrics keep
 * their order.
 */
const describeYear = (
  { year, grossAreaHa, count, classes }: TemporalYearMetrics,
  propertyAreaHa: number,
): YearAreaRow => ({
  year,
  areaHa: grossAreaHa,
  count,
  color: prodesYearColor(year),
  // The date of the forest code isn't applied to what an interpreter has marked.
  consolidated: true,
  pctOfProperty: percentOf(grossAreaHa, propertyAreaHa),
  classes: classes.map(({ label }) => label).sort(),
});

function totalClasses(
  kept: readonly KeptVector[],
  years: readonly TemporalYearMetrics[],
  allUniqueHa: number,
): TemporalClassTotal[] {
  // The classes come from the kept polygons, so one without any gets no row.
  const byClass = groupBy(kept, ({ classe }) => classe);
  return [...byClass]
    .map(([classe, vectors]) => {
      // A year without this class adds no row, and thus nothing to the sums.
      const ofClass = years.flatMap(({ classes }) => classes.filter((row) => row.classe === classe));
      const grossAreaHa = sumOf(ofClass, 'grossAreaHa');
      // A single class covers all the unique ground, so the figure already measured is reused.
      // Otherwise its pieces are made disjoint first: 3 ha drawn in two years count as 3, not 6.
      // Ground marked with two classes counts for both, so the unique areas of the classes may add
      // up to more than the review's.
      return {
        classe,
        label: temporalClassLabels[classe],
        color: temporalClassColors[classe],
        areaHa: grossAreaHa,
        grossAreaHa,
        uniqueAreaHa:
          byClass.size === 1
            ? allUniqueHa
            : hectaresOf(makeDisjoint(vectors.flatMap(({ pieces }) => pieces))),
        newAreaHa: sumOf(ofClass, 'newAreaHa'),
        recurrentAreaHa: sumOf(ofClass, 'recurrentAreaHa'),
        count: vectors.length,
      };
    })
    .sort((a, b) => b.areaHa - a.areaHa);
}

function accumulate(years: readonly TemporalYearMetrics[], propertyAreaHa: number): TemporalCumulativeRow[] {
  // Both runs get the same years in the same order, because their rows are paired by index below.
  const addUp = (name: 'grossAreaHa' | 'newAreaHa') =>
    accumulateYears(
      years.map((year) => ({ year: year.year, areaHa: year[name] })),
      propertyAreaHa,
    );
  const grossRows = addUp('grossAreaHa');
  // Whatever is new in its year adds to the unique ground.
  const uniqueRows = addUp('newAreaHa');
  // New areas of 5, 2 and 4 ha give a cumulative unique area of 5, 7 and 11 ha. Only the
  // percentage is capped at 100; the hectares stay as added up.
  return years.map(({ uniqueAreaHa, newAreaHa, recurrentAreaHa }, i) => ({
    ...grossRows[i]!,
    uniqueAreaHa,
    newAreaHa,
    recurrentAreaHa,
    cumulativeUniqueHa: uniqueRows[i]!.cumulativeHa,
    cumulativeUniquePct: Math.min(100, uniqueRows[i]!.cumulativePct),
  }));
}
