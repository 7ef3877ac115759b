import type { FeatureGeometry, LonLatRing } from '../../../core/earth/publicFeature';
import { buildClipIndex, piecesToLonLatRings } from '../../../core/geometry/pieces';
import { type Piece, squareMetresToHectares } from '../../../core/geometry/trapezoids';
import { reviewedSurveyForReport } from '../record/surveyIssues';
import {
  listSurveyYears,
  reviewedYearsOf,
  type TemporalObservation,
  type TemporalSurvey,
  type TemporalVector,
} from '../record/surveyModel';
import { joinGround, type MeasuredYear, measureYears, sortVectors } from './measureYears';
import { addUpReview, type ReviewTotals } from './reviewTotals';

/** How much of a property changed in which year, according to its review. */

/** What the report on a review needs of its analysis. */
export interface ReviewFigures extends ReviewTotals {
  declaredAreaHa: number | null;
  /** The polygons that count, and the numbers of those that don't. */
  totalVectors: number;
  discardedOutside: number;
  invalidVectors: number;
  duplicateVectors: number;
  /** What all polygons have outside the property. */
  outsideAreaHa: number;
  reviewedYears: number[];
  /** What was drawn, cut to the property. */
  mapFeatures: YearRing[];
  /** The ground of all years together. */
  uniqueAffectedRings: LonLatRing[];
}

export interface TemporalAnalysis extends ReviewFigures, OutlinesByYear {
  /** The gross area under its former name. */
  totalAffectedHa: number;
}

interface SurveyContext {
  declaredAreaHa?: number | null;
  /** Years that were reviewed, also those in which nothing was found. */
  reviewedYears?: readonly number[];
  observations?: readonly TemporalObservation[];
}

/** Null for a property without a usable polygon. */
export function analyzeTemporalSurvey(
  property: FeatureGeometry,
  vectors: readonly TemporalVector[],
  context: SurveyContext = {},
): TemporalAnalysis | null {
  const measured = measureSurvey(property, vectors, context);
  if (!measured) return null;
  const { figures, years, ringsOf } = measured;
  return { ...figures, totalAffectedHa: figures.grossObservationAreaHa, ...listOutlines(years, ringsOf) };
}

/** The analysis for the report. In a survey with observations only the reviewed ones count. */
export function analyzeTemporalForReport(
  property: FeatureGeometry,
  survey: TemporalSurvey,
  declaredAreaHa: number | null = null,
): TemporalAnalysis | null {
  const reviewed = survey.observations.length > 0 ? reviewedSurveyForReport(survey) : survey;
  return analyzeTemporalSurvey(property, reviewed.vectors, { ...reviewed, declaredAreaHa });
}

/**
 * The figures of a survey that has only what the report shows. They come without the outlines year by year: in a large
 * review, making and copying those takes seconds.
 */
export function measureReviewForReport(
  property: FeatureGeometry,
  reviewed: TemporalSurvey,
  declaredAreaHa: number | null,
): ReviewFigures | null {
  return measureSurvey(property, reviewed.vectors, { ...reviewed, declaredAreaHa })?.figures ?? null;
}

interface MeasuredSurvey {
  figures: ReviewFigures;
  years: readonly MeasuredYear[];
  /** Brings what was measured back onto the map. */
  ringsOf: (pieces: readonly Piece[]) => LonLatRing[];
}

function measureSurvey(
  property: FeatureGeometry,
  vectors: readonly TemporalVector[],
  { declaredAreaHa = null, reviewedYears: given = [], observations = [] }: SurveyContext,
): MeasuredSurvey | null {
  const index = buildClipIndex(property);
  if (!index) return null;
  const { kept, ...leftOut } = sortVectors(vectors, index);
  const reviewedYears = listSurveyYears([...given, ...reviewedYearsOf(observations)]);
  const years = measureYears(listSurveyYears([...reviewedYears, ...kept.map(({ year }) => year)]), kept);
  const ringsOf = (pieces: readonly Piece[]) => piecesToLonLatRings(pieces, index.proj);
  const figures = {
    declaredAreaHa,
    totalVectors: kept.length,
    ...leftOut,
    reviewedYears,
    ...addUpReview(years, kept, squareMetresToHectares(index.areaM2)),
    mapFeatures: years.flatMap(({ metrics: { year }, clipped }) =>
      ringsOf(clipped).map((ring) => ({ year, rings: [ring] })),
    ),
    uniqueAffectedRings: ringsOf(joinGround(years)),
  };
  return { figures, years, ringsOf };
}

/** The outlines that the review has in a year. */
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
  const byYear = (name: 'clipped' | 'unique' | 'fresh' | 'recurrent'): RingsByYear =>
    new Map(years.map((year) => [year.metrics.year, ringsOf(year[name])]));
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
