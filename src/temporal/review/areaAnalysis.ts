/*
 * Measures the ground that a review marked within one property, and turns it into areas,
 * percentages and outlines. Each exported function runs through measureSurvey, which builds a clip
 * index from the property, sorts the polygons against it, measures the years in ascending order
 * and adds up the results. The two report functions first narrow the survey in selectForReport.
 * The outlines year by year are made last, from the measured pieces, and only for callers that get
 * a full TemporalAnalysis. Nothing is kept between calls.
 */
import { buildClipIndex, makeDisjoint, piecesToLonLatRings } from '../../core/geometry/pieces';
import { type Piece, squareMetresToHectares } from '../../core/geometry/trapezoids';
import { groupBy } from '../../core/groupBy';
import { prodesYearColor } from '../../core/prodesYears';
import type { FeatureGeometry, LonLatRing } from '../../core/publicFeature';
import {
  addUp,
  type CumulativeRow,
  describeSeries,
  exceedsProperty,
  percentOf,
  type SeriesSpan,
  type YearAreaRow,
} from '../reportParts/areaRows';
import {
  type AreaShares,
  type ClassMetrics,
  hectaresOf,
  joinGround,
  type MeasuredYear,
  measureYears,
  type TemporalYearMetrics,
} from './measureYears';
import { listOutlines, type OutlinesByYear, type YearRing } from './outlinesByYear';
import { type KeptVector, sortVectors } from './sortVectors';
import { reviewedSurveyForReport } from './surveyIssues';
import { temporalClassColors, temporalClassLabels } from './surveyLabels';
import {
  isReviewedObservation,
  isValidSurveyYear,
  normalizeTemporalSurvey,
  type TemporalObservation,
  type TemporalSurvey,
  type TemporalVector,
} from './surveyModel';

/** How much of a property changed in which year, according to its review. */

interface TemporalClassTotal extends ClassMetrics {
  areaHa: number;
}

/**
 * A year's gross area stands here as areaHa, so the shares come without grossAreaHa.
 */
interface TemporalCumulativeRow extends CumulativeRow, Omit<AreaShares, 'grossAreaHa'> {
  /**
   * Adds up only the new ground of each year, so ground that is marked again later doesn't raise
   * it.
   */
  cumulativeUniqueHa: number;
  cumulativeUniquePct: number;
}

/** The figures of all years together and of each one. */
interface ReviewedAreas extends SeriesSpan {
  propertyAreaHa: number;
  /** The gross area. Both names of it are in use. */
  totalAffectedHa: number;
  grossObservationAreaHa: number;
  uniqueAffectedHa: number;
  newAffectedHa: number;
  /**
   * A sum over the years: a spot marked in 2015, 2018 and 2020 counts twice here, but once in
   * uniqueAffectedHa.
   */
  recurrentAffectedHa: number;
  /** The gross area in percent of the property; more than 100 when polygons overlap. */
  observationAreaEquivalentPct: number;
  uniqueAffectedPct: number;
  sumExceedsProperty: boolean;
  /**
   * Counts years with a gross area above zero. A reviewed year in which nothing was found has a
   * row in years but isn't counted here.
   */
  yearsWithIntervention: number;
  years: YearAreaRow[];
  temporalYears: TemporalYearMetrics[];
  classes: TemporalClassTotal[];
  cumulative: TemporalCumulativeRow[];
}

/** What the report on a review needs of its analysis. */
export interface ReviewFigures extends ReviewedAreas {
  /**
   * Passed through as given. The percentages rest on propertyAreaHa, which is measured from the
   * polygon.
   */
  declaredAreaHa: number | null;
  /** The polygons that count, and the numbers of those that don't. */
  totalVectors: number;
  discardedOutside: number;
  invalidVectors: number;
  duplicateVectors: number;
  /** What all polygons have outside the property. */
  outsideAreaHa: number;
  /**
   * Holds no year that is known only from a polygon; such a year still gets its row in years.
   */
  reviewedYears: number[];
  /** What was drawn, cut to the property. */
  mapFeatures: YearRing[];
  /** The ground of all years together. */
  uniqueAffectedRings: LonLatRing[];
}

export interface TemporalAnalysis extends ReviewFigures, OutlinesByYear {}

interface SurveyContext {
  declaredAreaHa?: number | null;
  /** Years that were reviewed, also those in which nothing was found. */
  reviewedYears?: readonly number[];
  /**
   * These only add the years of the reviewed ones. They don't filter the polygons, so a caller who
   * wants drafts left out must do that beforehand, as selectForReport does.
   */
  observations?: readonly TemporalObservation[];
}

/** Null for a property without a usable polygon. */
export function analyzeTemporalSurvey(
  property: FeatureGeometry,
  vectors: readonly TemporalVector[],
  context: SurveyContext = {},
): TemporalAnalysis | null {
  const measured = measureSurvey(property, vectors, context);
  return measured && { ...measured.figures, ...listOutlines(measured.years, measured.ringsOf) };
}

/** The analysis for the report. In a survey with observations only the reviewed ones count. */
export function analyzeTemporalForReport(
  property: FeatureGeometry,
  survey: TemporalSurvey,
  declaredAreaHa: number | null = null,
): TemporalAnalysis | null {
  // The rest of the selection, reviewed years and observations, becomes the context, so a year
  // without findings stays in the report.
  const { vectors, ...context } = selectForReport(survey);
  return analyzeTemporalSurvey(property, vectors, { ...context, declaredAreaHa });
}

/** The same without the outlines year by year: in a large review, making and copying them takes seconds. */
export function measureReviewForReport(
  property: FeatureGeometry,
  survey: TemporalSurvey,
  declaredAreaHa: number | null,
): ReviewFigures | null {
  const { vectors, ...context } = selectForReport(survey);
  return measureSurvey(property, vectors, { ...context, declaredAreaHa })?.figures ?? null;
}

/**
 * Shared by both report functions, so that they count the same polygons. The choice depends on the
 * observations left after normalizing: with at least one, the survey is reduced to its reviewed
 * part; with none, all its polygons go through.
 */
function selectForReport(survey: TemporalSurvey) {
  const whole = normalizeTemporalSurvey(survey);
  const { vectors, reviewedYears, observations } =
    whole.observations.length > 0 ? reviewedSurveyForReport(whole) : whole;
  return { vectors, reviewedYears, observations };
}

/**
 * Keeps the measured pieces next to the finished figures, so that outlines can be made from them
 * without measuring again.
 */
interface MeasuredSurvey {
  figures: ReviewFigures;
  years: readonly MeasuredYear[];
  /** Brings what was measured back onto the map. */
  ringsOf: (pieces: readonly Piece[]) => LonLatRing[];
}

function measureSurvey(
  property: FeatureGeometry,
  vectors: readonly TemporalVector[],
  { declaredAreaHa = null, reviewedYears = [], observations = [] }: SurveyContext,
): MeasuredSurvey | null {
  const index = buildClipIndex(property);
  if (!index) return null;
  const { kept, ...leftOut } = sortVectors(vectors, index);
  // These are the years reported as reviewed. The years of the polygons join them only for
  // measuring, in the next step.
  const reviewed = listYears([
    ...reviewedYears,
    ...observations.filter(isReviewedObservation).map(({ year }) => year),
  ]);
  // The order matters: ground is new or recurrent by comparison with earlier years. With 1999 and
  // 2020 reviewed and a polygon from 2010, the rows are 1999, 2010 and 2020, the first and last
  // with zero areas.
  const years = measureYears(listYears([...reviewed, ...kept.map(({ year }) => year)]), kept);
  // Uses the projection of the index in which the pieces were cut; with another one the rings
  // would land in the wrong place.
  const ringsOf = (pieces: readonly Piece[]) => piecesToLonLatRings(pieces, index.proj);
  const figures = {
    declaredAreaHa,
    totalVectors: kept.length,
    ...leftOut,
    reviewedYears: reviewed,
    ...describeAreas(years, kept, squareMetresToHectares(index.areaM2)),
    mapFeatures: years.flatMap(({ metrics: { year }, clipped }) =>
      ringsOf(clipped).map((ring) => ({ year, rings: [ring] })),
    ),
    uniqueAffectedRings: ringsOf(joinGround(years)),
  };
  return { figures, years, ringsOf };
}

/**
 * Drops invalid and repeated years. The comparison function sorts by number and works on a fresh
 * array, so the caller's list stays as it is.
 */
const listYears = (years: readonly number[]) =>
  [...new Set(years.filter(isValidSurveyYear))].sort((a, b) => a - b);

function describeAreas(
  measured: readonly MeasuredYear[],
  kept: readonly KeptVector[],
  propertyAreaHa: number,
): ReviewedAreas {
  const temporalYears = measured.map(({ metrics }) => metrics);
  const years = temporalYears.map(
    ({ year, grossAreaHa, count, classes }): YearAreaRow => ({
      year,
      areaHa: grossAreaHa,
      count,
      color: prodesYearColor(year),
      consolidated: true,
      pctOfProperty: percentOf(grossAreaHa, propertyAreaHa),
      classes: classes.map(({ label }) => label).sort(),
    }),
  );
  const grossHa = sumOf(temporalYears, 'grossAreaHa');
  // Measured on the joined ground, since adding up the unique areas of the years would count
  // recurrent ground again. Two years with 3 squares each that share 2 give 4 here, not 6.
  const uniqueAffectedHa = hectaresOf(joinGround(measured));
  return {
    propertyAreaHa,
    totalAffectedHa: grossHa,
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
 * Works on rows of years and of classes alike, as both carry the four shares. No rows give 0.
 */
const sumOf = (rows: readonly AreaShares[], name: keyof AreaShares) =>
  rows.reduce((sum, row) => sum + row[name], 0);

/**
 * Gross, new and recurrent areas are added up from the yearly rows of a class, but its unique area
 * can't be, because the class may mark the same ground in several years. Ground that two classes
 * share counts for both, so the unique areas of the classes can exceed allUniqueHa.
 */
function totalClasses(
  kept: readonly KeptVector[],
  years: readonly TemporalYearMetrics[],
  allUniqueHa: number,
): TemporalClassTotal[] {
  const byClass = groupBy(kept, ({ classe }) => classe);
  return [...byClass]
    .map(([classe, vectors]) => {
      const ofClass = years.flatMap(({ classes }) => classes.filter((row) => row.classe === classe));
      const grossAreaHa = sumOf(ofClass, 'grossAreaHa');
      // With a single class its unique ground is that of the whole review, which is known already;
      // this saves making all pieces disjoint once more.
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

/**
 * Needs the years in ascending order. Gross areas of 4 and 3 run up to 4 and 7, new areas of 3 and
 * 1 to 3 and 4. Only the unique percentage is capped at 100, as overlaps may rightly take the
 * gross one beyond it.
 */
function accumulate(years: readonly TemporalYearMetrics[], propertyAreaHa: number): TemporalCumulativeRow[] {
  const grossSums = addUp(years.map(({ grossAreaHa }) => grossAreaHa));
  const uniqueSums = addUp(years.map(({ newAreaHa }) => newAreaHa));
  return years.map(({ year, grossAreaHa, uniqueAreaHa, newAreaHa, recurrentAreaHa }, i) => {
    // Both lists have one sum for each year, in the same order, so the index is within range.
    const [cumulativeHa, cumulativeUniqueHa] = [grossSums[i]!, uniqueSums[i]!];
    return {
      year,
      areaHa: grossAreaHa,
      uniqueAreaHa,
      newAreaHa,
      recurrentAreaHa,
      cumulativeHa,
      cumulativePct: percentOf(cumulativeHa, propertyAreaHa),
      cumulativeUniqueHa,
      cumulativeUniquePct: Math.min(100, percentOf(cumulativeUniqueHa, propertyAreaHa)),
    };
  });
}
