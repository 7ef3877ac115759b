import { indexPieces, type PieceIndex } from '../../../core/geometry/pieceIndex';
import { makeDisjoint, partByIndex } from '../../../core/geometry/pieces';
import { type Piece, piecesAreaM2, squareMetresToHectares } from '../../../core/geometry/trapezoids';
import { groupBy } from '../../../core/groupBy';
import { temporalClassColors, temporalClassLabels } from '../record/surveyLabels';
import type { TemporalClass } from '../record/surveyModel';
import type { KeptVector } from './sortVectors';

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

/** All ground that was marked in these years, each spot once. */
export const joinGround = (years: readonly MeasuredYear[]) => years.flatMap(({ fresh }) => fresh);

/** Measures one year after the other, since each is compared with those before it. */
export function measureYears(years: readonly number[], kept: readonly KeptVector[]): MeasuredYear[] {
  const measured: MeasuredYear[] = [];
  for (const year of years) {
    const ofYear = kept.filter((vector) => vector.year === year);
    measured.push(measureYear(year, ofYear, indexPieces(joinGround(measured))));
  }
  return measured;
}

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
