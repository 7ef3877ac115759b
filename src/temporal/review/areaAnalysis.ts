import {
  buildClipIndex,
  clipToIndex,
  indexPieces,
  makeDisjoint,
  type PieceIndex,
  partByIndex,
  piecesToLonLatRings,
} from '../../core/geometry/pieces';
import {
  geometryAreaM2,
  type Piece,
  piecesAreaM2,
  squareMetresToHectares,
} from '../../core/geometry/trapezoids';
import { groupBy } from '../../core/groupBy';
import { prodesYearColor } from '../../core/prodesYears';
import type { FeatureGeometry, LonLatRing } from '../../core/publicFeature';
import { areaTolerance, describeSeries, percentOf } from '../deforestation/prodesAnalysis';
import type { YearAreaRow } from '../reportParts/areaRows';
import { reviewedSurveyForReport } from './surveyIssues';
import { vectorDedupKey } from './surveyKey';
import {
  isReviewedObservation,
  isValidSurveyYear,
  leastPolygonM2,
  normalizeTemporalSurvey,
  type TemporalClass,
  type TemporalObservation,
  type TemporalSurvey,
  type TemporalVector,
  temporalClassColors,
  temporalClassLabels,
} from './surveyModel';

/**
 * How much of a property changed in which year. The gross area adds up all polygons; the unique area counts overlapping
 * ground once. Unique ground is recurrent if a polygon of an earlier year has it already, of any class, else new.
 */

/** Areas in hectares. */
interface AreaShares {
  grossAreaHa: number;
  uniqueAreaHa: number;
  newAreaHa: number;
  recurrentAreaHa: number;
}

interface ClassMetrics extends AreaShares {
  classe: TemporalClass;
  label: string;
  color: string;
  count: number;
}

export interface TemporalYearMetrics extends AreaShares {
  year: number;
  count: number;
  classes: ClassMetrics[];
}

interface TemporalClassTotal extends ClassMetrics {
  areaHa: number;
}

interface TemporalCumulativeRow {
  year: number;
  areaHa: number;
  uniqueAreaHa: number;
  newAreaHa: number;
  recurrentAreaHa: number;
  cumulativeHa: number;
  cumulativePct: number;
  cumulativeUniqueHa: number;
  cumulativeUniquePct: number;
}

interface YearRing {
  year: number;
  rings: LonLatRing[];
}

type RingsByYear = Map<number, LonLatRing[]>;

/** The analysis's outlines year by year, for whoever draws maps of it. The report on a review does without them. */
export interface OutlinesByYear {
  uniqueMapFeatures: YearRing[];
  newMapFeatures: YearRing[];
  recurrentMapFeatures: YearRing[];
  clippedByYear: RingsByYear;
  uniqueByYear: RingsByYear;
  newByYear: RingsByYear;
  recurrentByYear: RingsByYear;
}

export interface TemporalAnalysis extends OutlinesByYear {
  propertyAreaHa: number;
  declaredAreaHa: number | null;
  /** The gross area, which has two names. */
  totalAffectedHa: number;
  grossObservationAreaHa: number;
  uniqueAffectedHa: number;
  newAffectedHa: number;
  recurrentAffectedHa: number;
  /** The gross area in percent of the property; more than 100 when polygons overlap. */
  observationAreaEquivalentPct: number;
  uniqueAffectedPct: number;
  sumExceedsProperty: boolean;
  /** The polygons that count, and the numbers of those that don't. */
  totalVectors: number;
  discardedOutside: number;
  invalidVectors: number;
  duplicateVectors: number;
  /** What all polygons have outside the property. */
  outsideAreaHa: number;
  firstYear: number | null;
  lastYear: number | null;
  peakYear: number | null;
  peakYearHa: number;
  distinctYears: number;
  yearsWithIntervention: number;
  reviewedYears: number[];
  years: YearAreaRow[];
  temporalYears: TemporalYearMetrics[];
  classes: TemporalClassTotal[];
  cumulative: TemporalCumulativeRow[];
  /** The gross area of the last five years. */
  recentHa: number;
  recentFromYear: number | null;
  /** What was drawn, cut to the property. */
  mapFeatures: YearRing[];
  /** The ground of all years together. */
  uniqueAffectedRings: LonLatRing[];
}

interface KeptVector extends Pick<TemporalVector, 'year' | 'classe'> {
  areaM2: number;
  pieces: Piece[];
}

export function analyzeTemporalSurvey(
  property: FeatureGeometry,
  vectors: readonly TemporalVector[],
  declaredAreaHa: number | null = null,
  reviewedYears: readonly number[] = [],
  observations: readonly TemporalObservation[] = [],
): TemporalAnalysis | null {
  const index = buildClipIndex(property);
  if (!index) return null;
  const { kept, ...leftOut } = sortVectors(vectors, (geometry) => clipToIndex(geometry, index));
  const reviewed = listYears([
    ...reviewedYears,
    ...observations.filter(isReviewedObservation).map(({ year }) => year),
  ]);
  const measured = measureYears(listYears([...reviewed, ...kept.map(({ year }) => year)]), kept);
  const ringsOf = (pieces: readonly Piece[]) => piecesToLonLatRings(pieces, index.proj);
  return {
    declaredAreaHa,
    totalVectors: kept.length,
    ...leftOut,
    reviewedYears: reviewed,
    ...describeAreas(measured, kept, squareMetresToHectares(index.areaM2)),
    ...listOutlines(measured, ringsOf),
    uniqueAffectedRings: ringsOf(measured.union),
  };
}

const listYears = (years: readonly number[]) =>
  [...new Set(years.filter(isValidSurveyYear))].sort((a, b) => a - b);
const hectaresOf = (pieces: readonly Piece[]) => squareMetresToHectares(piecesAreaM2(pieces));

/** Separates the polygons that count from the invalid, repeated and outside ones, which are only counted. */
function sortVectors(
  vectors: readonly TemporalVector[],
  clip: (geometry: FeatureGeometry) => { areaM2: number; pieces: Piece[] },
) {
  const kept: KeptVector[] = [];
  const seen = new Set<string>();
  const leftOut = { invalidVectors: 0, duplicateVectors: 0, discardedOutside: 0 };
  let outsideM2 = 0;
  for (const vector of vectors) {
    const identity = vectorDedupKey(vector);
    if (identity !== null && seen.has(identity)) {
      leftOut.duplicateVectors += 1;
      continue;
    }
    if (identity !== null) seen.add(identity);
    const geometry: FeatureGeometry = { type: 'Polygon', coordinates: vector.rings };
    const ownM2 = identity === null ? 0 : geometryAreaM2(geometry);
    if (!(ownM2 >= leastPolygonM2)) {
      leftOut.invalidVectors += 1;
      continue;
    }
    const { areaM2, pieces } = clip(geometry);
    if (areaM2 < leastPolygonM2) {
      leftOut.discardedOutside += 1;
      outsideM2 += ownM2;
      continue;
    }
    outsideM2 += Math.max(0, ownM2 - areaM2);
    kept.push({ year: vector.year, classe: vector.classe, areaM2, pieces });
  }
  return { kept, ...leftOut, outsideAreaHa: squareMetresToHectares(outsideM2) };
}

/** The areas of each year in turn, and the union of all polygons. */
function measureYears(yearNumbers: readonly number[], kept: readonly KeptVector[]) {
  let union: Piece[] = [];
  const years = yearNumbers.map((year) => {
    const ofYear = kept.filter((vector) => vector.year === year);
    const clipped = ofYear.flatMap(({ pieces }) => pieces);
    const earlier = indexPieces(union);
    const measured = measureAgainst(clipped, earlier);
    const byClass = groupBy(ofYear, ({ classe }) => classe);
    const classes = [...byClass].map(([classe, ofClass]): ClassMetrics => {
      const pieces = ofClass.flatMap((vector) => vector.pieces);
      return {
        classe,
        label: temporalClassLabels[classe],
        color: temporalClassColors[classe],
        count: ofClass.length,
        ...(byClass.size === 1 ? measured : measureAgainst(pieces, earlier)).shares,
      };
    });
    union = [...union, ...measured.fresh];
    const metrics: TemporalYearMetrics = {
      year,
      count: ofYear.length,
      ...measured.shares,
      classes: classes.sort((a, b) => b.grossAreaHa - a.grossAreaHa),
    };
    return { metrics, clipped, ...measured };
  });
  return { years, union };
}

type MeasuredYears = ReturnType<typeof measureYears>;

/** The figures of all years together and of each one. */
function describeAreas(
  { years: measuredYears, union }: MeasuredYears,
  kept: readonly KeptVector[],
  propertyAreaHa: number,
) {
  const temporalYears = measuredYears.map(({ metrics }) => metrics);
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
  const uniqueAffectedHa = hectaresOf(union);
  return {
    propertyAreaHa,
    totalAffectedHa: grossHa,
    grossObservationAreaHa: grossHa,
    uniqueAffectedHa,
    newAffectedHa: sumOf(temporalYears, 'newAreaHa'),
    recurrentAffectedHa: sumOf(temporalYears, 'recurrentAreaHa'),
    observationAreaEquivalentPct: percentOf(grossHa, propertyAreaHa),
    uniqueAffectedPct: Math.min(100, percentOf(uniqueAffectedHa, propertyAreaHa)),
    sumExceedsProperty: propertyAreaHa > 0 && grossHa > propertyAreaHa * areaTolerance,
    ...describeSeries(years),
    yearsWithIntervention: years.filter(({ areaHa }) => areaHa > 0).length,
    years,
    temporalYears,
    classes: totalClasses(kept, temporalYears, uniqueAffectedHa),
    cumulative: accumulate(temporalYears, propertyAreaHa),
  };
}

const sumOf = (rows: readonly AreaShares[], name: keyof AreaShares) =>
  rows.reduce((sum, row) => sum + row[name], 0);

/** What was measured in each year, as rings by year and as features for a map. */
function listOutlines(
  { years }: MeasuredYears,
  ringsOf: (pieces: readonly Piece[]) => LonLatRing[],
): OutlinesByYear & Pick<TemporalAnalysis, 'mapFeatures'> {
  const byYear = (name: 'clipped' | 'unique' | 'fresh' | 'recurrent'): RingsByYear =>
    new Map(years.map((year) => [year.metrics.year, ringsOf(year[name])]));
  const featuresOf = (rings: RingsByYear): YearRing[] =>
    [...rings].flatMap(([year, ofYear]) => ofYear.map((ring) => ({ year, rings: [ring] })));
  const clippedByYear = byYear('clipped');
  const uniqueByYear = byYear('unique');
  const newByYear = byYear('fresh');
  const recurrentByYear = byYear('recurrent');
  return {
    mapFeatures: featuresOf(clippedByYear),
    uniqueMapFeatures: featuresOf(uniqueByYear),
    newMapFeatures: featuresOf(newByYear),
    recurrentMapFeatures: featuresOf(recurrentByYear),
    clippedByYear,
    uniqueByYear,
    newByYear,
    recurrentByYear,
  };
}

/** Measures the pieces, and divides their ground into what earlier years had marked already and what is new. */
function measureAgainst(pieces: readonly Piece[], earlier: PieceIndex) {
  const unique = makeDisjoint(pieces);
  const { on: recurrent, beside: fresh } = partByIndex(unique, earlier);
  const shares: AreaShares = {
    grossAreaHa: hectaresOf(pieces),
    uniqueAreaHa: hectaresOf(unique),
    newAreaHa: hectaresOf(fresh),
    recurrentAreaHa: hectaresOf(recurrent),
  };
  return { unique, fresh, recurrent, shares };
}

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
  let [cumulativeHa, cumulativeUniqueHa] = [0, 0];
  return years.map(({ year, grossAreaHa, uniqueAreaHa, newAreaHa, recurrentAreaHa }) => {
    cumulativeHa += grossAreaHa;
    cumulativeUniqueHa += newAreaHa;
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

/** The analysis for the report. In a survey with observations only the reviewed ones count. */
export function analyzeTemporalForReport(
  property: FeatureGeometry,
  survey: TemporalSurvey,
  declaredAreaHa: number | null = null,
): TemporalAnalysis | null {
  const whole = normalizeTemporalSurvey(survey);
  const { vectors, reviewedYears, observations } =
    whole.observations.length > 0 ? reviewedSurveyForReport(whole) : whole;
  return analyzeTemporalSurvey(property, vectors, declaredAreaHa, reviewedYears, observations);
}
