import type { FeatureGeometry } from '../../../core/earth/publicFeature';
import {
  type ClipIndex,
  clipToIndex,
  indexPieces,
  makeDisjoint,
  type PieceIndex,
  partByIndex,
} from '../../../core/geometry/pieces';
import {
  geometryAreaM2,
  type Piece,
  piecesAreaM2,
  squareMetresToHectares,
} from '../../../core/geometry/trapezoids';
import { groupBy } from '../../../core/lists';
import { leastPolygonM2 } from '../record/surveyAreas';
import { vectorDedupKey } from '../record/surveyKey';
import {
  type TemporalClass,
  type TemporalVector,
  temporalClassColors,
  temporalClassLabels,
} from '../record/surveyModel';

/**
 * How much of a property changed in which year. The gross area adds up all polygons; the unique area counts overlapping
 * ground once. Unique ground is recurrent if a polygon of an earlier year has it already, of any class, else new.
 */

/** In hectares. */
export interface AreaShares {
  grossAreaHa: number;
  uniqueAreaHa: number;
  newAreaHa: number;
  recurrentAreaHa: number;
}

export interface ClassMetrics extends AreaShares {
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

/** Ground that was marked, parted into what earlier years had marked already and what is new. */
interface MeasuredGround {
  unique: Piece[];
  fresh: Piece[];
  recurrent: Piece[];
  shares: AreaShares;
}

export interface MeasuredYear extends MeasuredGround {
  metrics: TemporalYearMetrics;
  /** What was drawn, overlaps included. */
  clipped: Piece[];
}

/** Measures one year after the other, since each is compared with those before it. */
export function measureYears(years: readonly number[], kept: readonly KeptVector[]): MeasuredYear[] {
  const measured: MeasuredYear[] = [];
  for (const year of years) {
    const ofYear = kept.filter((vector) => vector.year === year);
    measured.push(measureYear(year, ofYear, indexPieces(joinGround(measured))));
  }
  return measured;
}

/** All ground that was marked in these years, each spot once. */
export const joinGround = (years: readonly MeasuredYear[]) => years.flatMap(({ fresh }) => fresh);

function measureYear(year: number, vectors: readonly KeptVector[], earlier: PieceIndex): MeasuredYear {
  const clipped = vectors.flatMap(({ pieces }) => pieces);
  const ground = measureAgainst(clipped, earlier);
  const byClass = groupBy(vectors, ({ classe }) => classe);
  const classes = [...byClass].map(([classe, ofClass]): ClassMetrics => {
    const pieces = ofClass.flatMap((vector) => vector.pieces);
    return {
      classe,
      label: temporalClassLabels[classe],
      color: temporalClassColors[classe],
      count: ofClass.length,
      ...(byClass.size === 1 ? ground : measureAgainst(pieces, earlier)).shares,
    };
  });
  const metrics = {
    year,
    count: vectors.length,
    ...ground.shares,
    classes: classes.sort((a, b) => b.grossAreaHa - a.grossAreaHa),
  };
  return { metrics, clipped, ...ground };
}

function measureAgainst(pieces: readonly Piece[], earlier: PieceIndex): MeasuredGround {
  const unique = makeDisjoint(pieces);
  const { on: recurrent, beside: fresh } = partByIndex(unique, earlier);
  const shares = {
    grossAreaHa: hectaresOf(pieces),
    uniqueAreaHa: hectaresOf(unique),
    newAreaHa: hectaresOf(fresh),
    recurrentAreaHa: hectaresOf(recurrent),
  };
  return { unique, fresh, recurrent, shares };
}

export const hectaresOf = (pieces: readonly Piece[]) => squareMetresToHectares(piecesAreaM2(pieces));

/** A polygon that counts, with its part within the property. */
export interface KeptVector extends Pick<TemporalVector, 'year' | 'classe'> {
  fate: 'kept';
  pieces: Piece[];
  /** What it has beside the property. */
  outsideM2: number;
}

type SortedVector = KeptVector | { fate: 'outside'; outsideM2: number } | { fate: 'invalid' | 'duplicate' };

/** Separates the polygons that count from the invalid, repeated and outside ones, which are only counted. */
export function sortVectors(vectors: readonly TemporalVector[], index: ClipIndex) {
  const seen = new Set<string>();
  const sorted = vectors.map((vector): SortedVector => {
    const identity = vectorDedupKey(vector);
    if (identity === null) return { fate: 'invalid' };
    if (seen.has(identity)) return { fate: 'duplicate' };
    seen.add(identity);
    return cutVector(vector, index);
  });
  const countOf = (fate: SortedVector['fate']) => sorted.filter((vector) => vector.fate === fate).length;
  return {
    kept: sorted.filter((vector) => vector.fate === 'kept'),
    invalidVectors: countOf('invalid'),
    duplicateVectors: countOf('duplicate'),
    discardedOutside: countOf('outside'),
    outsideAreaHa: squareMetresToHectares(sorted.reduce((sum, vector) => sum + measureOutside(vector), 0)),
  };
}

const measureOutside = (vector: SortedVector) =>
  vector.fate === 'kept' || vector.fate === 'outside' ? vector.outsideM2 : 0;

function cutVector({ year, classe, rings }: TemporalVector, index: ClipIndex): SortedVector {
  const geometry: FeatureGeometry = { type: 'Polygon', coordinates: rings };
  const ownM2 = geometryAreaM2(geometry);
  if (!(ownM2 >= leastPolygonM2)) return { fate: 'invalid' };
  const { areaM2, pieces } = clipToIndex(geometry, index);
  if (areaM2 < leastPolygonM2) return { fate: 'outside', outsideM2: ownM2 };
  return { fate: 'kept', year, classe, pieces, outsideM2: Math.max(0, ownM2 - areaM2) };
}
