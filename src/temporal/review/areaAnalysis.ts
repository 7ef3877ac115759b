import {
  buildClipIndex,
  clipToIndex,
  geometryAreaM2,
  indexPieces,
  makeDisjoint,
  type Piece,
  type PieceIndex,
  partByIndex,
  piecesAreaM2,
  piecesToLonLatRings,
  squareMetresToHectares,
} from '../../core/geometry/pieces';
import { groupBy } from '../../core/groupBy';
import { prodesYearColor } from '../../core/prodesYears';
import type { FeatureGeometry, LonLatRing } from '../../core/publicFeature';
import { areaTolerance, orderByArea } from '../deforestation/prodesAnalysis';
import type { YearAreaRow } from '../reportParts/areaRows';
import { reviewedSurveyForReport } from './surveyIssues';
import { vectorDedupKey } from './surveyKey';
import {
  isReviewedObservation,
  isValidSurveyYear,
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

export interface TemporalAnalysis {
  propertyAreaHa: number;
  declaredAreaHa: number | null;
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
  mapFeatures: YearRing[];
  uniqueMapFeatures: YearRing[];
  newMapFeatures: YearRing[];
  recurrentMapFeatures: YearRing[];
  clippedByYear: RingsByYear;
  uniqueByYear: RingsByYear;
  newByYear: RingsByYear;
  recurrentByYear: RingsByYear;
  uniqueAffectedRings: LonLatRing[];
}

/** A polygon with less area within the property is ignored, as a slip of the finger. */
const leastVectorM2 = 1;
/** The recent years are the last one and the four before it. */
const recentYears = 5;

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
  const ringsOf = (pieces: readonly Piece[]) => piecesToLonLatRings(pieces, index.proj);
  const sorted = sortVectors(vectors, (geometry) => clipToIndex(geometry, index));
  const { kept } = sorted;

  const reviewed = listYears([
    ...reviewedYears,
    ...observations.filter(isReviewedObservation).map(({ year }) => year),
  ]);
  const yearNumbers = listYears([...reviewed, ...kept.map(({ year }) => year)]);
  const measured = measureYears(yearNumbers, kept);

  const propertyAreaHa = squareMetresToHectares(index.areaM2);
  const shareOf = (areaHa: number) => (propertyAreaHa > 0 ? (areaHa / propertyAreaHa) * 100 : 0);
  const temporalYears = measured.years.map(({ metrics }) => metrics);
  const years = temporalYears.map(
    ({ year, grossAreaHa, count, classes }): YearAreaRow => ({
      year,
      areaHa: grossAreaHa,
      count,
      color: prodesYearColor(year),
      consolidated: true,
      pctOfProperty: shareOf(grossAreaHa),
      classes: classes.map(({ label }) => label).sort(),
    }),
  );
  const sumOf = (name: keyof AreaShares, rows: readonly AreaShares[] = temporalYears) =>
    rows.reduce((sum, row) => sum + row[name], 0);
  const grossHa = sumOf('grossAreaHa');
  const uniqueAffectedHa = hectaresOf(measured.union);
  const [peak] = orderByArea(years);
  const lastYear = yearNumbers.at(-1) ?? null;
  const recentFromYear = lastYear === null ? null : lastYear - recentYears + 1;
  const byYear = (name: 'clipped' | 'unique' | 'fresh' | 'recurrent'): RingsByYear =>
    new Map(measured.years.map((year) => [year.metrics.year, ringsOf(year[name])]));
  const clippedByYear = byYear('clipped');
  const uniqueByYear = byYear('unique');
  const newByYear = byYear('fresh');
  const recurrentByYear = byYear('recurrent');

  return {
    propertyAreaHa,
    declaredAreaHa,
    totalAffectedHa: grossHa,
    grossObservationAreaHa: grossHa,
    uniqueAffectedHa,
    newAffectedHa: sumOf('newAreaHa'),
    recurrentAffectedHa: sumOf('recurrentAreaHa'),
    observationAreaEquivalentPct: shareOf(grossHa),
    uniqueAffectedPct: Math.min(100, shareOf(uniqueAffectedHa)),
    sumExceedsProperty: propertyAreaHa > 0 && grossHa > propertyAreaHa * areaTolerance,
    totalVectors: kept.length,
    discardedOutside: sorted.discardedOutside,
    invalidVectors: sorted.invalidVectors,
    duplicateVectors: sorted.duplicateVectors,
    outsideAreaHa: squareMetresToHectares(sorted.outsideM2),
    firstYear: yearNumbers[0] ?? null,
    lastYear,
    peakYear: peak?.year ?? null,
    peakYearHa: peak?.areaHa ?? 0,
    distinctYears: years.length,
    yearsWithIntervention: years.filter(({ areaHa }) => areaHa > 0).length,
    reviewedYears: reviewed,
    years,
    temporalYears,
    classes: totalClasses(kept, temporalYears, uniqueAffectedHa),
    cumulative: accumulate(temporalYears, shareOf),
    recentHa: sumOf(
      'grossAreaHa',
      temporalYears.filter(({ year }) => recentFromYear !== null && year >= recentFromYear),
    ),
    recentFromYear,
    mapFeatures: listMapFeatures(clippedByYear),
    uniqueMapFeatures: listMapFeatures(uniqueByYear),
    newMapFeatures: listMapFeatures(newByYear),
    recurrentMapFeatures: listMapFeatures(recurrentByYear),
    clippedByYear,
    uniqueByYear,
    newByYear,
    recurrentByYear,
    uniqueAffectedRings: ringsOf(measured.union),
  };
}

const listYears = (years: readonly number[]) =>
  [...new Set(years.filter(isValidSurveyYear))].sort((a, b) => a - b);
const hectaresOf = (pieces: readonly Piece[]) => squareMetresToHectares(piecesAreaM2(pieces));
const listMapFeatures = (byYear: RingsByYear): YearRing[] =>
  [...byYear].flatMap(([year, rings]) => rings.map((ring) => ({ year, rings: [ring] })));

/** Separates the polygons that count from the invalid, repeated and outside ones, which are only counted. */
function sortVectors(
  vectors: readonly TemporalVector[],
  clip: (geometry: FeatureGeometry) => { areaM2: number; pieces: Piece[] },
) {
  const kept: KeptVector[] = [];
  const seen = new Set<string>();
  const dropped = { invalidVectors: 0, duplicateVectors: 0, discardedOutside: 0, outsideM2: 0 };
  for (const vector of vectors) {
    const identity = vectorDedupKey(vector);
    if (identity !== null && seen.has(identity)) {
      dropped.duplicateVectors += 1;
      continue;
    }
    if (identity !== null) seen.add(identity);
    const geometry: FeatureGeometry = { type: 'Polygon', coordinates: vector.rings };
    const ownM2 = identity === null ? 0 : geometryAreaM2(geometry);
    if (!(ownM2 >= leastVectorM2)) {
      dropped.invalidVectors += 1;
      continue;
    }
    const { areaM2, pieces } = clip(geometry);
    if (areaM2 < leastVectorM2) {
      dropped.discardedOutside += 1;
      dropped.outsideM2 += ownM2;
      continue;
    }
    dropped.outsideM2 += Math.max(0, ownM2 - areaM2);
    kept.push({ year: vector.year, classe: vector.classe, areaM2, pieces });
  }
  return { kept, ...dropped };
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
      const sum = (name: keyof AreaShares) => ofClass.reduce((total, row) => total + row[name], 0);
      const grossAreaHa = sum('grossAreaHa');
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
        newAreaHa: sum('newAreaHa'),
        recurrentAreaHa: sum('recurrentAreaHa'),
        count: vectors.length,
      };
    })
    .sort((a, b) => b.areaHa - a.areaHa);
}

function accumulate(
  years: readonly TemporalYearMetrics[],
  shareOf: (areaHa: number) => number,
): TemporalCumulativeRow[] {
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
      cumulativePct: shareOf(cumulativeHa),
      cumulativeUniqueHa,
      cumulativeUniquePct: Math.min(100, shareOf(cumulativeUniqueHa)),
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
